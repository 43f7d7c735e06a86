import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import '../styles/index.css'
import { drawPage } from '../../../test/page'
import { saveJSONInLocalStorage } from '../../core/storage'
import '../../navigation'
import { initialize } from '../../navigation/events'
import '../../vistas/partials/selectWithSearch.hbs'
import { registerHelpers } from '../helpers'
import { currentPage } from '../page'
import type { Page } from './option_pages'
import { selectorWithSearch } from './selector_with_search'

const choose = vi.fn()
let container: HTMLElement

beforeAll(() => {
  registerHelpers()
  const texts = {
    'lang-no-results-found': 'No results',
    'lang-type-to-search': 'Type to search',
    'lang-error-loading-data': 'Error loading data',
  }
  saveJSONInLocalStorage(
    Object.entries(texts).map(([key, value]) => ({ key, value })),
    'dictionary',
  )
  initialize()
})

beforeEach(() => {
  vi.clearAllMocks()
  drawPage()
  currentPage().innerHTML = '<main style="padding: 16px"></main>'
  container = document.querySelector('main')!
})

const search = page.getByLabelText('Type to search')
/** Letter by letter, and yet sooner than the list asks: between two real keys a busy machine may take too long. */
function typeAtOnce(text: string): void {
  const input = search.element() as HTMLInputElement
  for (const letter of text) {
    input.value += letter
    input.dispatchEvent(new Event('input', { bubbles: true }))
  }
}
const rows = () =>
  [...container.querySelectorAll<HTMLElement>('.selector-option')].filter((row) => row.checkVisibility())
const names = () => rows().map((row) => row.textContent?.trim())

const departments = [
  { id: 1, name: 'Énergie' },
  { id: 2, name: 'Marketing <b>& sales</b>' },
  { id: 3, name: 'Legal', disabled: true },
]

test('one option: found without its accent, chosen once, a disabled one never', async () => {
  selectorWithSearch.loadSelector(container, { items: departments, chosen: [2], choose })
  expect(names()[1]).toBe('Marketing <b>& sales</b>')
  await page.getByText('Marketing').click()
  rows()[2]?.click()
  expect(choose).not.toHaveBeenCalled()

  await search.fill('ENER')
  expect(names()).toEqual(['Énergie', 'Legal'])
  await search.fill('nowhere')
  expect(container.querySelector('.list-note')?.textContent).toBe('No results')
  await search.fill('ENER')
  expect(container.querySelector('.list-note')).toBeNull()
  await page.getByText('Énergie').click()
  expect(choose.mock.calls).toEqual([[[departments[0]]]])
  expect(container.querySelectorAll('.checked')).toHaveLength(1)
})

test('a choice that comes to nothing leaves what was marked, and can be made again', async () => {
  selectorWithSearch.loadSelector(container, { items: departments, chosen: [2], choose })
  choose.mockResolvedValueOnce(false)
  await page.getByText('Énergie').click()
  await expect.element(page.getByRole('radio', { checked: true })).toHaveTextContent('Marketing')
  await page.getByText('Énergie').click()
  expect(choose).toHaveBeenCalledTimes(2)
  await expect.element(page.getByRole('radio', { checked: true })).toHaveTextContent('Énergie')
})

test('several options: what the search hides still counts', async () => {
  selectorWithSearch.loadSelector(container, { items: departments, chosen: [2, 3], multiple: true, choose })
  await page.getByText('Énergie').click()
  await search.fill('market')
  container.querySelector<HTMLElement>('.js-multiple-selection')?.click()
  expect(choose.mock.calls).toEqual([[departments.slice(0, 2)]])
})

test('a selector without options says so and offers no button', () => {
  selectorWithSearch.loadSelector(container, {
    items: [],
    chosen: [],
    noOptionsText: 'Nothing here',
    multiple: true,
    choose,
  })
  expect(container.textContent).toContain('Nothing here')
  expect(container.querySelector('.js-multiple-selection')).toBeNull()
})

interface User {
  id: number
  name: string
}

/** A source of users whose answers the test gives when it likes. */
function source() {
  const questions: { asked: string; answer: (page: Page<User>) => void; fail: () => void }[] = []
  const searchFunction = (term: string, number: number) =>
    new Promise<Page<User>>((answer, reject) =>
      questions.push({ asked: `${term}:${number}`, answer, fail: () => reject(new Error('No connection')) }),
    )
  return { questions, searchFunction, asked: () => questions.map(({ asked }) => asked) }
}

const users = (from: string, last_page: number): Page<User> => ({
  data: Array.from({ length: 20 }, (_, index) => ({ id: index, name: `${from} ${index}` })),
  meta: { last_page },
})

const scrollToEnd = () => container.querySelector('.js-async-options-container')?.scrollTo(0, 10_000)

test('the newest text wins over a page that still loads, and starts at its first page', async () => {
  const { questions, searchFunction, asked } = source()
  selectorWithSearch.loadAsyncSelector(container, { searchFunction, chosen: [3], choose })
  await expect.poll(asked).toEqual([':1'])
  questions[0]!.answer(users('Ana', 3))
  await expect.poll(names).toHaveLength(20)
  expect(rows()[3]?.querySelector('.checked')).not.toBeNull()

  scrollToEnd()
  await expect.poll(asked).toEqual([':1', ':2'])
  typeAtOnce('Luis')
  await expect.poll(asked).toEqual([':1', ':2', 'Luis:1'])
  questions[2]!.answer({ data: [{ id: 9, name: 'Luis' }] })
  questions[1]!.answer(users('Ana', 3))
  await expect.poll(names).toEqual(['Luis'])
})

test('a page that failed is asked for again by who scrolls on, not by the list itself', async () => {
  const { questions, searchFunction, asked } = source()
  selectorWithSearch.loadAsyncSelector(container, { searchFunction, chosen: [], choose })
  await expect.poll(asked).toEqual([':1'])
  questions[0]!.answer(users('Ana', 2))
  await expect.poll(names).toHaveLength(20)
  scrollToEnd()
  await expect.poll(asked).toEqual([':1', ':2'])
  scrollToEnd()
  await new Promise(requestAnimationFrame)
  questions[1]!.fail()
  await expect.poll(() => container.querySelector('.js-loading-more')).toBeNull()
  await new Promise((resolve) => setTimeout(resolve, 300))
  expect(asked()).toEqual([':1', ':2'])
  const scrollOn = async () => {
    container.querySelector('.js-async-options-container')?.scrollBy(0, -20)
    await new Promise(requestAnimationFrame)
    scrollToEnd()
    return asked()
  }
  await expect.poll(scrollOn).toEqual([':1', ':2', ':2'])
  questions[2]!.answer(users('Eva', 2))
  await expect.poll(names).toHaveLength(40)
})

test('a first page without anybody, and one that fails', async () => {
  const { questions, searchFunction, asked } = source()
  selectorWithSearch.loadAsyncSelector(container, { searchFunction, chosen: [1], noOptionsText: 'Nobody', choose })
  await expect.poll(asked).toEqual([':1'])
  questions[0]!.answer({})
  await expect.poll(() => container.textContent).toContain('Nobody')
  await search.fill('x')
  await expect.poll(asked).toEqual([':1', 'x:1'])
  questions[1]!.fail()
  await expect.poll(() => container.textContent).toContain('Error loading data')
})
