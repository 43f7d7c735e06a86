import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { drawPage, loadTemplates } from '../../test/page'
import type { Movement } from '../core/records/movement'
import { addToController } from '../core/registry'
import { saveJSONInLocalStorage } from '../core/storage'
import { currentPage, showActionBar } from '../ui/page'
import { loadPartialTemplate } from '../ui/templates'
import '../expenses'
import '../masterdata'
import '.'
import { barButton } from './grants'
import { afterRender } from './movements_screen'
import { changeReconciliationExpensesEventHandler, changeReconciliationMovementsEventHandler } from './selection'

const openDetail = vi.fn(async () => true)

beforeAll(async () => {
  const texts = ['selected', 'selected-plural'].map((value) => ({ key: `lang-${value}`, value }))
  saveJSONInLocalStorage(texts, 'dictionary')
  await loadTemplates()
  addToController({ conciliationDetail: openDetail })
})
beforeEach(() => {
  openDetail.mockClear()
  drawPage()
})

/** Taps boxes by their places, and tells which are ticked then and what the action bar says. */
async function tapAll(places: number[], react: (box: HTMLElement) => Promise<void>): Promise<[string, string]> {
  const boxes = [...currentPage().querySelectorAll<HTMLInputElement>('.tick-box')]
  for (const place of places) {
    boxes[place]!.checked = !boxes[place]!.checked
    await react(boxes[place]!)
  }
  const ticked = boxes.filter(({ checked }) => checked).map(({ value }) => value)
  const block = document.querySelector<HTMLElement>('.action-area:not(.notvisible) > [data-footer]:not(.display-n)')
  return [ticked.join(), block?.textContent?.trim().replace(/\s+/g, ' ') || (block?.dataset.footer ?? '')]
}

test.each<[statuses: number[], taps: number[], ticked: string, bar: string, opened?: string]>([
  [[0, 3], [0, 1], '0,1', '2 selected-plural'],
  [[0, 0], [0, 1, 0], '1', '1 selected'],
  [[0], [0, 0], '', 'magic'],
  [[1, 0], [0], '', 'magic', '0'],
  [[2, 0], [1, 0], '1', '1 selected'],
  [[0, 1], [0, 1], '0,1', '2 selected-plural'],
])('of movements in the states %j, taps on %j leave %j ticked', async (statuses, taps, ticked, bar, opened) => {
  const found = statuses.map((conciliation_status, id) => ({ _id: String(id), conciliation_status }) as Movement)
  const list = { days: [{ day: '2024-03-07', movements: found }], rest: [], found, canTick: true }
  loadPartialTemplate('movements_by_day', currentPage(), list)
  afterRender(list as never)
  await showActionBar('conciliationMovements')
  expect(await tapAll(taps, changeReconciliationMovementsEventHandler)).toEqual([ticked, bar])
  expect(openDetail.mock.calls).toEqual(opened ? [['slide:right', opened]] : [])
  const goesOn = JSON.parse(barButton('reconciliation-movements').dataset.movements!)
  expect(goesOn.map(({ _id }: Movement) => _id).join()).toBe(ticked)
})

test.each<[movements: number, taps: number[], ticked: string, bar: string]>([
  [1, [0, 2], 'a,c', '2 selected-plural'],
  [2, [0, 2], 'a', '1 selected'],
  [2, [0, 0, 1], 'b', '1 selected'],
  [1, [0, 0], '', ''],
])('%i movements take the expenses %j as %j', async (movements, taps, ticked, bar) => {
  const expenses = ['a', 'b', 'c'].map((_id) => ({ _id, name: _id }))
  loadPartialTemplate('expenses_by_day', currentPage(), { tickets: { '2024-03-07': expenses } })
  barButton('reconciliation-expenses').dataset.movements = JSON.stringify(Array(movements).fill({}))
  expect(await tapAll(taps, changeReconciliationExpensesEventHandler)).toEqual([ticked, bar])
})
