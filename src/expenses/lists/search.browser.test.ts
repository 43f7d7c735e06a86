import { beforeAll, beforeEach, expect, test } from 'vitest'
import { openAppAs } from '../../../test/whole_app'
import { globalConfig } from '../../core/config/global'
import { file_manager } from '../../core/files/file_manager'
import type { Expense } from '../../core/records/expense'
import { controller } from '../../core/registry'
import { app_history } from '../../navigation/history'
import { feedbackModal, isFeedbackShowing } from '../../navigation/modals'
import { isPageInPageShowing, pageInPage } from '../../navigation/panels'
import type { Tap } from '../../navigation/routes'
import { fillPanel } from '../../navigation/screen_loader'
import { dayjs } from '../../ui/dates'
import { getLocalizedString } from '../../ui/localization'
import { currentPage, part } from '../../ui/page'
import { deleteTicket } from '../deletion'

const ago = (count: number, unit: 'day' | 'month') => dayjs().subtract(count, unit).format('YYYY-MM-DD 12:00:00')
const expense = (_id: string, date: string, more: Partial<Expense> = {}) =>
  ({ _id, date, type_id: 0, status_id: 1, category_id: 4, amount: 10, name: _id, ...more }) as Expense

const expenses = [
  expense('tomorrow', ago(-1, 'day')),
  expense('taxi', ago(0, 'day'), { category_id: 41, amount: 12.5 }),
  expense('sent', ago(1, 'day'), { report_id: 'r2', type_id: 1 }),
  expense('route', ago(2, 'day'), { type_id: 2, category_id: 0 }),
  expense('other', ago(3, 'day'), { category_id: 0, amount: 300 }),
  expense('refund', ago(4, 'day'), { amount: -5 }),
  expense('old', ago(13, 'month')),
]

const shown = () => [...currentPage().querySelectorAll<HTMLElement>('.ticket-datos')].map(({ dataset }) => dataset.id)
const element = (selector: string) => document.querySelector<HTMLElement>(selector)!
async function tick(name: string, id?: number): Promise<void> {
  const row = element(`.js-custom-check[data-name="${name}"]${id === undefined ? '' : `[data-id="${id}"]`}`)
  row.click()
  await expect.poll(() => row.ariaChecked).toBe('true')
}
const type = (name: string, value: string) => {
  element(`.filters [name="${name}"]`).setAttribute('value', value)
}

async function openSheet(): Promise<void> {
  await fillPanel()
  await pageInPage('show')
}
const search = () => element('.pip .button[data-ruta="search"]').click()

beforeAll(() => openAppAs('lucia@brisaluz.example'))

beforeEach(async () => {
  const transport = { id: 4, name: 'transport', children: [{ id: 41, name: 'taxi' }] }
  const reports = [
    { _id: 'r1', status_id: 1 },
    { _id: 'r2', status_id: 2 },
  ]
  await Promise.all([
    file_manager.writeJSONInFile('tickets', expenses),
    file_manager.writeJSONInFile('categories', [transport, { id: 0, name: 'other' }], null),
    file_manager.writeJSONInFile('report-statuses', [{ id: 1 }, { id: 2 }, { id: 3 }], null),
    file_manager.writeJSONInFile('reports', reports),
  ])
  await feedbackModal('hide')
  await controller.home()
  await openSheet()
})

const lastYear = ['taxi', 'sent', 'route', 'other']

test.each<[what: string, choose: () => unknown, found: string[]]>([
  ['nothing: a year, and no refunds', () => undefined, lastYear],
  ['types', () => Promise.all([tick('type', 1), tick('type', 2)]), ['sent', 'route']],
  ['a category with what lies below it', () => tick('category', 4), ['taxi', 'sent']],
  ['category 0, which mileage carries too', () => tick('category', 0), ['other']],
  ['no report', () => tick('noReport'), ['taxi', 'route', 'other']],
  ['the status of reports after all', () => tick('noReport').then(() => tick('reportStatus', 2)), ['sent']],
  ['amounts', () => [type('amount_from', '12'), type('amount_to', '12.5')], ['taxi']],
])('finds by %s', async (_what, choose, found) => {
  await choose()
  search()
  await expect.poll(shown).toEqual(found)
  expect(isPageInPageShowing()).toBe(false)
})

test('what finds nothing leaves the sheet with its choices', async () => {
  await tick('reportStatus', 3)
  search()
  await expect.poll(isFeedbackShowing).toBe(true)
  expect([isPageInPageShowing(), globalConfig.templates.current]).toEqual([true, 'home'])
  expect(element('.js-selected-item[data-name="reportStatus"][data-id="3"]').matches('.display-n')).toBe(false)
})

test('who comes back finds the same; without results they are home', async () => {
  await tick('type', 1)
  search()
  await expect.poll(shown).toEqual(['sent'])
  await openSheet()
  expect(element('.js-selected-item[data-name="type"][data-id="1"]').matches('.display-n')).toBe(false)
  await tick('type', 2)
  search()
  await expect.poll(shown).toEqual(['sent', 'route'])
  expect(app_history.history.map(({ name }) => name)).toEqual(['home', 'search'])

  const deleteOnForm = async (id: string) => {
    await controller.detail('slide:right', id)
    await file_manager.changeJSONInFile<Expense>('tickets', (list) => list.filter(({ _id }) => _id !== id))
    app_history.goBack()
  }
  await deleteOnForm('sent')
  await expect.poll(shown).toEqual(['route'])
  await deleteOnForm('route')
  await expect.poll(() => globalConfig.templates.current).toBe('home')
  expect(isFeedbackShowing()).toBe(false)
})

test('the last result that is deleted leaves the word that it is', async () => {
  await file_manager.writeJSONInFile('tickets', [expense('localId_1', ago(0, 'day'))])
  search()
  await expect.poll(shown).toEqual(['localId_1'])
  await deleteTicket({ id: 'localId_1' } as Tap)
  await expect.poll(() => currentPage().querySelector('.empty-state')).not.toBeNull()
  expect(part('.mensaje').textContent).toContain(getLocalizedString('lang-delete-ticket-ok'))
})

test('who comes back from far down finds the row that they opened where it was', async () => {
  const days = Array.from({ length: 300 }, (_, count) => expense(`day ${count}`, ago(count, 'day')))
  await file_manager.writeJSONInFile('tickets', days)
  search()
  await expect.poll(() => shown()[0]).toBe('day 0')
  await expect.poll(() => globalConfig.ux.animating).toBe(false)
  const row = () => currentPage().querySelector<HTMLElement>('.ticket-datos[data-id="day 90"]')
  const scroll = () => {
    currentPage().scrollTop += 500
    return row()
  }
  await expect.poll(scroll).not.toBeNull()
  expect(shown().length).toBeLessThan(300)
  row()!.scrollIntoView({ block: 'center' })
  await new Promise((resolve) => setTimeout(resolve, 200))
  const { top } = row()!.getBoundingClientRect()

  row()!.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }))
  row()!.click()
  await expect.poll(() => currentPage().querySelector('.expense-form')).not.toBeNull()
  await expect.poll(() => globalConfig.ux.animating).toBe(false)
  app_history.goBack()
  await expect.poll(row).not.toBeNull()
  expect(row()!.getBoundingClientRect().top).toBeCloseTo(top, 0)
  expect(document.activeElement).toBe(row())
})
