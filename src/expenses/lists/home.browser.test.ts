import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { drawPage, loadTemplates } from '../../../test/page'
import { globalConfig } from '../../core/config/global'
import { useAccount } from '../../core/files/account'
import { file_manager } from '../../core/files/file_manager'
import type { Expense } from '../../core/records/expense'
import { addToController, controller } from '../../core/registry'
import { keyValues, saveJSONInLocalStorage } from '../../core/storage'
import '../../navigation'
import '../../session'
import '../../masterdata'
import '../../mileage'
import '..'
import { resume } from '../../lifecycle/resume'
import { app_history } from '../../navigation/history'
import { addLinks, handleOpenURL } from '../../navigation/links'

const rows = () => [...document.querySelectorAll<HTMLElement>('.ticket-datos')].map(({ dataset }) => dataset.id)
const shown = () => [document.querySelector('#list_of_tickets')?.getAttribute('data-month'), ...rows()]
const openLink = vi.fn(rows)

beforeAll(async () => {
  await loadTemplates()
  addLinks([{ word: 'somewhere', place: 1, open: () => openLink() }])
  await file_manager.initialize()
})

let user = 0
beforeEach(async () => {
  useAccount('https://api.test', `${Date.now()}.${user++}`)
  saveJSONInLocalStorage({ id: 1, active_company: 11, companies: [{ id: 11 }] }, 'current_user')
  keyValues.setItem('token', 'of a session')
  keyValues.setItem('show_update_msg', 'false')
  globalConfig.templates.current = null
  drawPage()
  await file_manager.writeJSONInFile('tickets', [
    expense('march', '2024-03-05 12:00:00'),
    expense('february', '2024-02-01 00:00:00'),
    expense('december', '2023-12-31 23:59:59', 1),
  ])
})

const expense = (_id: string, date: string, type_id = 0) =>
  ({ _id, date, type_id, status_id: 1, category_id: 4, amount: 1, name: _id }) as Expense

test.each([
  [undefined, '2024-03', 'march'],
  ['0', '2023-12', 'december'],
  [1, '2024-02', 'february'],
  [3, '2024-03', 'march'],
  [-1, '2024-03', 'march'],
  ['x', '2024-03', 'march'],
])('asked for slide %s it opens %s', async (slide, month, id) => {
  await controller.home(undefined, [], slide)
  expect(shown()).toEqual([month, id])
})

test('a month that is tapped takes the place of the one before', async () => {
  await controller.home()
  await expect.poll(() => document.querySelector('.months [aria-current]')).not.toBeNull()
  document.querySelector<HTMLElement>('.month')?.click()
  await expect.poll(shown).toEqual(['2023-12', 'december'])
  expect(document.querySelector('.month.font-size-l')?.getAttribute('data-from')).toBe('2023-12-01')

  // What reloads the list, a synchronization or a deletion, leaves the user where they are.
  const list = document.querySelector('#list_of_tickets')
  app_history.reloadCurrentTemplate()
  await expect.poll(() => list?.isConnected).toBe(false)
  expect(shown()).toEqual(['2023-12', 'december'])
})

test('a long month that is left and chosen again at once shows each expense once', async () => {
  const days = Array.from({ length: 30 }, (_, index) => `2024-03-${String(30 - index).padStart(2, '0')}`)
  await file_manager.writeJSONInFile('tickets', [
    ...days.map((day) => expense(day, `${day} 12:00:00`)),
    expense('february', '2024-02-01 00:00:00'),
  ])
  await controller.home(undefined, [], 0)
  await expect.poll(() => document.querySelector('.months [aria-current]')).not.toBeNull()
  const [february, march] = document.querySelectorAll<HTMLElement>('.month')
  for (const month of [march, february, march]) month?.click()
  const page = document.querySelector('.data-contenido.current')!
  await expect
    .poll(() => {
      page.scrollTop = page.scrollHeight
      return rows()
    })
    .toEqual(days)
  await new Promise((resolve) => setTimeout(resolve, 100))
  expect(rows()).toEqual(days)
})

test('filters that leave nothing say so for their kind', async () => {
  await controller.home(undefined, [{ name: 'type', value: [2] }])
  expect(document.querySelector('.empty-list h2 .lang-no-km')).not.toBeNull()
})

test.each(['', false])('a company whose filters are %j sees all its expenses', async (expense_filters) => {
  const settings = { settings: { app: { expense_filters } } }
  saveJSONInLocalStorage({ id: 1, active_company: 11, companies: [{ id: 11, settings }] }, 'current_user')
  await controller.home()
  expect(shown()).toEqual(['2024-03', 'march'])
})

test("nobody's expenses come up after the logout", async () => {
  keyValues.setItem('token', 'of a session')
  const opening = controller.home()
  await Promise.all([opening, controller.logout()])
  expect(rows()).toEqual([])
  expect(globalConfig.templates.current).toBe('login')
})

test('a link and a message that are tapped during the start open once the expenses show', async () => {
  const user = { id: 1, status_id: 2, active_company: 11, companies: [{ id: 11 }] }
  saveJSONInLocalStorage(user, 'current_user')
  const openMessage = vi.fn(async () => rows())
  addToController({ handleNewNotification: openMessage } as object)
  globalConfig.is_ondeviceready_executing = true
  handleOpenURL('app://somewhere')
  app_history.savePendingNotificationAction('handleNewNotification', [], 1)
  resume()
  expect([openLink.mock.calls, openMessage.mock.calls]).toEqual([[], []])
  await controller.home()
  expect(openLink).toHaveReturnedWith(['march'])
  expect(openMessage).toHaveResolvedWith(['march'])
  expect(globalConfig.is_ondeviceready_executing).toBe(false)
  keyValues.removeItem('token')
})

test('an unreadable list is no empty list', async () => {
  await file_manager.changeJSONInFile('tickets', (list) => list)
  vi.spyOn(file_manager, 'findJSONInFile').mockRejectedValueOnce('fs not authorized')
  await controller.home()
  vi.restoreAllMocks()
  expect(document.querySelector('.empty-list [data-ruta="synchronize"]')).not.toBeNull()
  expect(document.querySelector('.lang-no-expenses')).toBeNull()
})

test('asked for twice, home shows what the second call wants', async () => {
  await Promise.all([controller.home(undefined, []), controller.home(undefined, [{ name: 'type', value: [1] }])])
  expect(shown()).toEqual(['2023-12', 'december'])
})
