import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { addEvents, initialize, uncancelledTap } from './events'
import { addChoiceHandlers } from './single_choice'
import '.'

const handler = vi.fn()

beforeAll(() => {
  addChoiceHandlers({ choose: (item) => handler(item.id) })
  addEvents([['.js-open', uncancelledTap, () => handler('open')]])
  initialize()
})

beforeEach(() => handler.mockClear())

function show(markup: string): void {
  document.body.innerHTML = `<section class="data-contenido current">${markup}</section>`
}

const item = (id: string, attributes = '', check = '') =>
  `<div class="js-custom-check-unique" id="${id}" ${attributes}><span class="custom-check ${check}"></span></div>`

const checked = () =>
  [...document.querySelectorAll('.custom-check.checked.icon-check')].map((check) => check.parentElement?.id)

function click(...ids: string[]): void {
  for (const id of ids) document.getElementById(id)?.click()
}

test('a list has one choice; a plain item toggles, one with a handler stays and tells it', () => {
  const choose = 'data-additional-event="choose"'
  show(
    `<div>${item('a')}${item('b')}${item('c', '', 'disabled')}</div><div>${item('x', choose)}${item('y', choose)}</div>`,
  )
  click('a', 'b', 'c', 'y', 'y')
  expect(checked()).toEqual(['b', 'y'])
  expect(handler.mock.calls).toEqual([['y'], ['y']])
  click('b')
  expect(checked()).toEqual(['y'])
})

test('the arrow keys choose the next radio button, around the ends of its list', async () => {
  const radio = (id: string) => item(id, 'role="radio" tabindex="0"')
  show(`<div>${radio('a')}${radio('b')}${radio('c')}</div><div>${radio('x')}</div>`)
  document.getElementById('a')?.focus()
  await userEvent.keyboard('{ArrowRight}')
  expect(checked()).toEqual(['b'])
  await userEvent.keyboard('{ArrowUp}{ArrowUp}')
  expect(checked()).toEqual(['c'])
})

test('the Delete key does what the button behind a row does', async () => {
  show(
    '<div><div class="js-list-item" id="row" tabindex="0"></div><button class="swipe-button js-open" tabindex="-1"></button></div>',
  )
  document.getElementById('row')?.focus()
  await userEvent.keyboard('x{Delete}')
  expect(handler.mock.calls).toEqual([['open']])
})

test('the button looks enabled only while all terms are accepted, whatever toast lies above', () => {
  document.body.setAttribute('data-feedback-modal', 'showing')
  const guards = 'data-enable-button="js-continue-pop"'
  show(
    `<div>${item('privacy', guards)}</div><div>${item('terms', guards)}</div><button class="js-continue-pop bg-c-4" id="go"></button><div class="mensaje"></div>`,
  )
  const looks = ['privacy', 'terms', 'privacy'].map((id) => {
    click(id)
    return document.getElementById('go')?.className
  })
  expect(looks).toEqual(['js-continue-pop bg-c-4', 'js-continue-pop bg-c-1', 'js-continue-pop bg-c-4'])
  document.body.removeAttribute('data-feedback-modal')
})

test('a row that looks like a button answers its keys; a button in it keeps its own', async () => {
  const mark = 'class="js-open"'
  show(`<div ${mark} role="button" tabindex="0" id="row">Hotel <button id="inner">Delete</button></div>`)
  document.getElementById('row')?.focus()
  await userEvent.keyboard('{Enter} ')
  expect(handler).toHaveBeenCalledTimes(2)
  document.getElementById('inner')?.focus()
  await userEvent.keyboard('{Enter}')
  expect(handler).toHaveBeenCalledTimes(3)
})
