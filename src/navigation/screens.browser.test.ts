import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { addTemplates, drawPage } from '../../test/page'
import { movementBegins } from '../../test/user'
import { globalConfig } from '../core/config/global'
import { expenseAtHand } from '../core/expense_at_hand'
import { late } from '../core/late'
import { controllerMember } from '../core/registry'
import { keyValues, saveJSONInLocalStorage } from '../core/storage'
import { registerHelpers } from '../ui/helpers'
import { currentPage, isLoaderShowing } from '../ui/page'
import '.'
import { androidBackButtonController } from './back_button'
import { addEvents, initialize, tap } from './events'
import { app_history } from './history'
import { addScreens } from './screens'

/** What the screens and taps wait for. */
function pending() {
  let [resolve, reject]: [(text: string) => void, (error: Error) => void] = [() => {}, () => {}]
  const promise = new Promise<string>((...given) => {
    ;[resolve, reject] = given
  })
  return { promise, resolve, reject }
}

let answer = pending()
const edit = vi.fn()
const drawn = vi.fn()

beforeAll(() => {
  registerHelpers()
  const page = (data: { text: string }) => `<input type="hidden" id="miga" value="lang-reports">${data.text}`
  const rows = () => Array.from({ length: 99 }, (_, id) => `<p class="row" data-id="${id}" style="height: 50px"></p>`)
  const broken = () => {
    throw new TypeError('odd data')
  }
  addTemplates({ rows: () => rows().join(''), list: page, record: page, entry: page, outside: page, start: page })
  addTemplates({ undrawable: broken, unfinished: page })
  const list = { load: () => ({ text: 'list' }) }
  const record = { load: async (id: string) => ({ text: `${id} ${await answer.promise}` }) }
  addScreens({
    list: { root: true, header: 'menu:slide', code: async () => list },
    record: { code: async () => record },
    rows: { code: async () => ({}) },
    entry: {
      enters: (id) => id,
      code: async () => ({ load: (text) => ({ text }), drawn: () => drawn(expenseAtHand().id) }),
    },
    replaced: { code: () => Promise.reject(new TypeError('Failed to fetch')) },
    outside: { withoutSession: true, code: async () => ({ load: () => answer.promise.then((text) => ({ text })) }) },
    undrawable: { root: true, code: async () => ({}) },
    unfinished: { code: async () => ({ load: () => ({ text: 'in part' }), drawn: broken }) },
    start: { code: async () => ({ load: () => answer.promise, failure: () => ({ text: 'nothing yet' }) }) },
  })
  addEvents([['.edit', tap, late<{ edit: typeof edit }>(() => answer.promise.then(() => ({ edit }))).edit]])
  saveJSONInLocalStorage([{ key: 'lang-default-error', value: 'Something went wrong' }], 'dictionary')
  initialize()
})

const open = (name: string, ...args: unknown[]) => controllerMember(name)?.(...args) as Promise<boolean>
const visited = () => app_history.history.map(({ name }) => name)

beforeEach(async () => {
  drawPage()
  document.querySelector('.menu-aside')!.innerHTML =
    '<button class="tap-menu-nav" data-ruta="list"></button><button class="tap-menu-nav" data-ruta="other" aria-current="page"></button>'
  keyValues.setItem('token', 'of a session')
  globalConfig.templates.current = null
  answer = pending()
  await open('list')
})

test('a screen enters the history when its data is there, and opens again with the same arguments', async () => {
  const opening = open('record', 'slide:right', 'A')
  await vi.waitFor(() => expect(isLoaderShowing()).toBe(true), 20_000)
  expect(visited()).toEqual(['list'])
  expect(document.querySelector<HTMLElement>('.menu-aside [aria-current]')?.dataset.ruta).toBe('list')
  answer.resolve('paid')
  expect(await opening).toBe(true)
  expect(currentPage().textContent).toBe('A paid')
  expect(isLoaderShowing()).toBe(false)
  expect(visited()).toEqual(['list', 'record'])
  app_history.reloadCurrentTemplate()
  await vi.waitFor(() => expect(currentPage().textContent).toBe('A paid'), 20_000)
})

test.each([
  ['has gone elsewhere', () => open('list')],
  ['has logged out', () => keyValues.removeItem('token')],
  ['has gone back', () => androidBackButtonController.backButtonTapped()],
])('an answer is dropped when the user %s meanwhile', async (_what, leave) => {
  const opening = open('record', 'slide:right', 'A')
  await leave()
  answer.resolve('paid')
  expect(await opening).toBe(false)
  expect(currentPage().textContent).toBe('list')
  expect(visited()).toEqual(['list'])
})

test('who comes back to a list finds their place in it, and another one begins at its top', async () => {
  answer.resolve('paid')
  await open('rows', undefined, 'A')
  currentPage().scrollTop = 1000
  await open('record')
  app_history.goBack()
  await expect.poll(() => currentPage().scrollTop).toBe(1000)
  // From a link, or chosen in the menu.
  for (const between of ['record', 'list']) {
    await open(between)
    await open('rows', undefined, 'B')
    expect(currentPage().scrollTop).toBe(0)
    currentPage().scrollTop = 1000
  }
})

test('each entry is drawn with its own expense at hand, also when the next one waits already', async () => {
  const begun = movementBegins()
  void open('rows', 'slide:right')
  await begun
  for (const id of ['A', 'B']) {
    void open('entry', 'slide:right', id)
    await vi.waitFor(() => expect(app_history.history.at(-1)?.params).toContain(id), 20_000)
  }
  await vi.waitFor(() => expect(drawn).toHaveBeenCalledTimes(2), 20_000)
  expect(drawn.mock.calls).toEqual([['A'], ['B']])
})

test('a tap on what an ended session still shows opens nothing, and keeps nobody from the login', async () => {
  keyValues.removeItem('token')
  const login = open('outside')
  expect(await open('list')).toBe(false)
  androidBackButtonController.backButtonTapped()
  answer.resolve('login')
  expect(await login).toBe(true)
  expect(currentPage().textContent).toBe('login')
})

test("who can't get to a screen stays, is told, and can go on", async () => {
  answer.resolve('paid')
  await open('record', 'slide:right', 'A')
  answer = pending()
  answer.reject(new Error('no answer'))
  expect(await open('record', 'slide:right', 'B')).toBe(false)
  expect(document.querySelector('.mensaje')?.textContent).toContain('Something went wrong')
  expect(currentPage().textContent).toBe('A paid')
  expect(isLoaderShowing()).toBe(false)
  await vi.waitFor(() => expect(currentPage().contains(document.elementFromPoint(100, 600))).toBe(true), 20_000)
  app_history.goBack()
  await vi.waitFor(() => expect(currentPage().textContent).toBe('list'), 20_000)
})

test.each(['undrawable', 'unfinished'])(
  'who opens a screen that is %s is back where they were, and told',
  async (name) => {
    answer.resolve('paid')
    await open('record', 'slide:right', 'A')
    expect(await open(name, 'slide:right')).toBe(false)
    await vi.waitFor(() => expect(currentPage().textContent).toBe('A paid'), 20_000)
    expect(document.querySelector('.mensaje')?.textContent).toContain('Something went wrong')
    await vi.waitFor(() => expect(currentPage().contains(document.elementFromPoint(100, 600))).toBe(true), 20_000)
    expect(isLoaderShowing()).toBe(false)
    expect(visited()).toEqual(['list', 'record'])
    expect(document.querySelector<HTMLElement>('.menu-aside [aria-current]')?.dataset.ruta).toBe('list')
  },
)

test('who is still in an older version than the service has is offered the new one', async () => {
  expect(await open('replaced')).toBe(false)
  await vi.waitFor(() => expect(document.querySelector('.mensaje .js-restart-app')).toBeTruthy(), 20_000)
  expect(currentPage().textContent).toBe('list')
})

test('a start that fails shows what the screen has for it', async () => {
  drawPage()
  globalConfig.templates.current = null
  answer.reject(new Error('unreadable'))
  expect(await open('start')).toBe(true)
  expect(currentPage().textContent).toBe('nothing yet')
})

test('a tap waits for its code; a second one meanwhile is none', async () => {
  currentPage().innerHTML = '<button class="edit" id="one">Edit</button>'
  const button = document.getElementById('one')!
  button.click()
  button.click()
  expect(edit).not.toHaveBeenCalled()
  answer.resolve('')
  await vi.waitFor(() => expect(edit).toHaveBeenCalledOnce(), 20_000)
  expect(edit.mock.calls[0]?.[0]).toBe(button)
})
