import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { addTemplates, drawPage } from '../../test/page'
import { movementBegins } from '../../test/user'
import { globalConfig } from '../core/config/global'
import { keyValues, loadKeyValues, saveJSONInLocalStorage } from '../core/storage'
import { currentPage, isLoaderShowing, loader, part, showHeader } from '../ui/page'
import { app_history } from './history'
import { offerSave } from './save_button'
import { beforeLoadTemplate } from './screen_loader'
import { addScreens } from './screens'
import { sideMenu } from './side_menu'

const screen = (title: string) => (data: { text?: string }) =>
  `<input type="hidden" id="miga" value="${title}"><p>${data.text ?? ''}</p>`

const code = async () => ({})

beforeAll(async () => {
  await loadKeyValues()
  addTemplates({
    list: screen('<b>List</b>'),
    form: screen('<b>Form</b>'),
    otherForm: screen('Other'),
    add: () => '<button class="add-button">Add</button>',
  })
  addScreens({
    list: { code, header: 'menu:slide:search', footer: 'add' },
    form: { code, saves: 'saveForm' },
    otherForm: { code, saves: 'saveOther' },
  })
})

beforeEach(() => {
  drawPage()
  globalConfig.templates.current = null
  vi.spyOn(app_history, 'backButton').mockReturnValue()
})
afterEach(() => keyValues.removeItem('delegatee_data'))

const animations = () => document.getAnimations().filter((animation) => !(animation instanceof CSSTransition))
const visible = (selector: string) =>
  [...document.querySelectorAll<HTMLElement>(selector)].filter((element) => element.checkVisibility())
const shownTitle = () => visible('.miga-top-header').map((slot) => slot.textContent)
const shownTools = () => visible('.header-tools > [data-type]').map((tool) => tool.dataset.type)

test('page, header and title move together and end in place', async () => {
  await beforeLoadTemplate('list', 'slide:right', { text: 'one' })
  expect(shownTitle()).toEqual(['List'])
  expect(shownTools()).toEqual(['search'])

  const begun = movementBegins()
  const change = beforeLoadTemplate('form', 'slide:right', { text: 'two' }, true)
  await begun
  const moving = animations().map((animation) => (animation.effect as KeyframeEffect).target as HTMLElement)
  for (const part of ['.data-contenido.current', '.data-contenido.next', '.ui-header', '.miga-current', '.miga-next'])
    expect(moving.some((element) => element.matches(part))).toBe(true)

  await change
  expect(currentPage().textContent).toBe('two')
  expect(shownTitle()).toEqual(['Form'])
  expect(shownTools()).toEqual(['save'])
  expect(visible('[data-footer]')).toEqual([])
  expect(visible('.data-contenido')).toEqual([currentPage()])
  expect(document.querySelector('.next')?.childElementCount).toBe(0)
  expect(globalConfig).toMatchObject({ templates: { current: 'form' }, ux: { animating: false } })
  expect(app_history.backButton).toHaveBeenLastCalledWith('show')
})

test('the Save button is that of the screen, whatever the one before it has done with it', async () => {
  const button = () => {
    const { dataset, classList } = part('[data-type="save"] > button')
    return [dataset.ruta, dataset.id, !classList.contains('opacity-00')]
  }
  await beforeLoadTemplate('form', '', {}, false, { afterRender: () => offerSave(true, 'known') })
  expect(button()).toEqual(['saveForm', 'known', true])
  await beforeLoadTemplate('form', '', {}, false, { afterRender: () => offerSave(false, 'locked') })
  expect(button()).toEqual([undefined, undefined, false])
  await beforeLoadTemplate('otherForm', 'slide:right', {})
  expect(button()).toEqual(['saveOther', undefined, true])
})

test('a screen reloaded in place does not move', async () => {
  const long = { text: 'line '.repeat(5000) }
  await beforeLoadTemplate('list', '', long)
  currentPage().scrollTop = 500
  const page = currentPage()
  await beforeLoadTemplate('list', undefined, long)
  expect(animations()).toEqual([])
  expect(currentPage()).toBe(page)
  expect(page.scrollTop).toBe(500)
  await beforeLoadTemplate('form', '', long)
  expect(page.scrollTop).toBe(0)
  expect(shownTitle()).toEqual(['Form'])
})

test('the second tap of a hasty finger presses nothing on a screen that comes without a movement', async () => {
  const isCovered = () => document.elementFromPoint(innerWidth / 2, innerHeight / 2)?.matches('.overlay')
  await beforeLoadTemplate('list', '', {})
  // On a busy machine a screen can take longer to come than a second tap.
  const clock = vi.spyOn(performance, 'now').mockReturnValue(performance.now())
  await beforeLoadTemplate('form', '', {})
  clock.mockRestore()
  expect(isCovered()).toBe(true)
  await expect.poll(isCovered).toBe(false)
  // The app draws a screen anew by itself: nobody has tapped.
  await beforeLoadTemplate('form', '', {})
  expect(isCovered()).toBe(false)
})

test('who is far down a list stays at the same row when it is drawn anew', async () => {
  const rows = (first: number) => {
    const ids = Array.from({ length: 60 }, (_, index) => first + index)
    const row = (id: number) => `<div class="row" tabindex="0" data-id="${id}"><p style="height: 300px">${id}</p></div>`
    return { text: ids.map(row).join('') }
  }
  const row = () => currentPage().querySelector<HTMLElement>('[data-id="40"]')!
  await beforeLoadTemplate('list', '', rows(1))
  row().scrollIntoView()
  row().focus()
  const before = row().getBoundingClientRect().top
  // Two have gone above it.
  await beforeLoadTemplate('list', undefined, rows(3))
  expect(document.activeElement).toBe(row())
  expect(row().getBoundingClientRect().top).toBeCloseTo(before, 0)
  await expect.poll(() => currentPage().classList.contains('laid-out')).toBe(false)
  expect(row().getBoundingClientRect().top).toBeCloseTo(before, 0)
})

test('no screen keeps the loader of the one before it', async () => {
  await beforeLoadTemplate('form', '', {})
  const begun = movementBegins()
  const change = beforeLoadTemplate('list', 'slide:right', {})
  await begun
  loader('show')
  await change
  expect(isLoaderShowing()).toBe(false)
})

test('the action bar leaves with what it was for, also when the screen is drawn anew', async () => {
  const hasActionBar = (data: { text?: string }) => data.text !== 'done'
  for (const [text, bars] of [
    ['open', 1],
    ['done', 0],
    ['open', 1],
  ] as const) {
    await beforeLoadTemplate('list', '', { text }, false, { hasActionBar })
    expect(visible('[data-footer]')).toHaveLength(bars)
  }
})

test('a screen begins at its top, however far the page before it was scrolled', async () => {
  const long = { text: 'line '.repeat(5000) }
  await beforeLoadTemplate('list', '', long)
  currentPage().scrollTop = 500
  await beforeLoadTemplate('form', 'slide:right', {})
  await beforeLoadTemplate('list', 'slide:left', long)
  expect(currentPage().scrollTop).toBe(0)
})

test('of changes asked for at once, the last one stays', async () => {
  await beforeLoadTemplate('list', '', {})
  await Promise.all([
    beforeLoadTemplate('form', 'slide:right', {}),
    beforeLoadTemplate('list', 'slide:left', { text: 'last' }),
  ])
  expect(currentPage().textContent).toBe('last')
  expect(shownTitle()).toEqual(['List'])
  expect(visible('.ui-header')).toHaveLength(1)
  expect(visible('.add-button')).toHaveLength(1)
})

test('a screen whose last steps fail stays, and the next one opens', async () => {
  await beforeLoadTemplate('list', '', {})
  const breaks = () => Promise.reject(new Error('broken'))
  await beforeLoadTemplate('form', 'slide:right', { text: 'still here' }, false, { afterRender: breaks })
  expect(currentPage().textContent).toBe('still here')
  expect(globalConfig.ux.animating).toBe(false)
  await expect(beforeLoadTemplate('unknown', 'slide:right', {})).rejects.toThrow('unknown')
  await beforeLoadTemplate('list', 'slide:left', { text: 'back' })
  expect(currentPage().textContent).toBe('back')
})

test('no screen stays on the black ground of the camera', async () => {
  addTemplates({ dark: screen('dark') })
  addScreens({ dark: { code, ground: 'black' } })
  const ground = () => getComputedStyle(currentPage()).backgroundColor
  await beforeLoadTemplate('dark', '', {})
  expect(ground()).toBe('rgb(0, 0, 0)')
  await beforeLoadTemplate('form', '', {})
  expect(ground()).toBe('rgb(255, 255, 255)')
  for (const name of ['dark', 'dark', 'form', 'list']) await beforeLoadTemplate(name, 'slide:right', {})
  expect(ground()).toBe('rgb(255, 255, 255)')
})

test('a new screen closes the menu, also one that is still opening, and takes the focus', async () => {
  await beforeLoadTemplate('list', '', {})
  await sideMenu('open')
  expect(document.activeElement).toBe(document.querySelector('.menu-aside'))
  await sideMenu('close')
  const opening = sideMenu('open')
  await beforeLoadTemplate('form', 'slide:right', {})
  await opening
  await vi.waitFor(() => expect(visible('.menu-aside')).toEqual([]), 20_000)
  expect(document.activeElement).toBe(currentPage())
  expect(currentPage().ariaLabel).toBe('Form')
})

test('a page without a title in the header has the name of its own heading', async () => {
  addTemplates({ bare: () => '<h1>Camera</h1><p></p>' })
  await beforeLoadTemplate('bare', '', {})
  await expect.poll(() => currentPage().ariaLabel).toBe('Camera')
})

test('keys come back to a page that holds nothing but text, to scroll it', async () => {
  const ofPage = () => currentPage().tabIndex
  await beforeLoadTemplate('list', '', { text: 'long' })
  await expect.poll(ofPage).toBe(0)
  const draws = () => currentPage().append(document.createElement('button'))
  await beforeLoadTemplate('form', '', {}, false, { afterRender: draws })
  await expect.poll(ofPage).toBe(-1)
})

test("a screen's last step may open the next screen and wait for it", async () => {
  const afterRender = () => beforeLoadTemplate('list', 'slide:right', { text: 'behind' })
  await beforeLoadTemplate('form', '', {}, false, { afterRender })
  await vi.waitFor(() => expect(globalConfig.templates.current).toBe('list'), 20_000)
  expect(currentPage().textContent).toBe('behind')
})

test('a delegated session darkens the header and names the user as text', async () => {
  saveJSONInLocalStorage({ name: '<i>Ana</i>' }, 'current_user')
  saveJSONInLocalStorage({ id: '7' }, 'delegatee_data')
  addTemplates({ mine: screen('lang-reports') })
  await showHeader()
  await beforeLoadTemplate('mine', '', {})
  const [title] = visible('.miga-current')
  expect(title?.textContent).toContain('<i>Ana</i>')
  expect(getComputedStyle(visible('.ui-header')[0] as HTMLElement).backgroundColor).toBe('rgb(33, 34, 65)')
})
