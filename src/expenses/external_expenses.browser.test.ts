import { beforeAll, expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { openAppAs } from '../../test/whole_app'
import { globalConfig } from '../core/config/global'
import { file_manager } from '../core/files/file_manager'
import type { Expense } from '../core/records/expense'
import { controller, modules } from '../core/registry'
import { expenseModel } from '../core/state_models'
import { app_history } from '../navigation/history'
import { handleOpenURL } from '../navigation/links'
import { currentPage } from '../ui/page'
import { saveTicket } from './save_ticket'

const onServer = async (): Promise<Expense[]> => (await (await fetch('/sandbox/state')).json()).expenses
const field = (name: string) => currentPage().querySelector<HTMLInputElement>(`[name="${name}"]`)
const shownExpense = () => currentPage().querySelector<HTMLElement>('.js-expense-data-container')?.dataset.id
const names = () => app_history.history.map(({ name }) => name)

let expenses: Expense[]
const own = (isWanted: (expense: Expense) => unknown) => expenses.find((one) => one.user_id === 101 && isWanted(one))!

beforeAll(async () => {
  await fetch('/sandbox/reset', { method: 'POST' })
  await openAppAs('lucia@brisaluz.example')
  expenses = await onServer()
})

test('an invoice that came by mail gets its category, and is saved with it', async () => {
  const { _id } = own(({ status_id }) => status_id === 5)
  await modules.expenseController.handleExternalExpense(_id, null, 'SOURCE_MAIL_ROBOT')
  expect(names()).toEqual(['home', 'EXPENSE_WITHOUT_CATEGORY', 'select_category'])
  currentPage().querySelector<HTMLElement>('.tile[data-value="2"]')!.click()
  await expect.poll(() => field('time')?.value).toBeTruthy()
  await saveTicket(_id, false, false, false)
  await expect.poll(async () => (await onServer()).find((one) => one._id === _id)?.category_id).toBe(2)
  await expect.poll(names).toEqual(['home'])
})

test('a payment leads to the camera, and only while it has no photo', async () => {
  const camera = vi.spyOn(controller, 'startCamera').mockResolvedValue()
  const { _id } = own(({ status_id }) => status_id === 4)
  await modules.expenseController.handleExternalExpense(_id, null, 'SOURCE_ZEL_CARD')
  expect([camera.mock.calls.length, app_history.getZelCardExpenseId()]).toEqual([1, _id])
  await controller.home()

  const done = own(({ status_id, type_id }) => status_id === 1 && type_id === 0)
  const refusal = { error_code: 'lang-error-photo-already-assigned' }
  const again = modules.expenseController.handleExternalExpense(done._id, null, 'SOURCE_ZEL_CARD')
  await expect(again).rejects.toMatchObject(refusal)
  expect([camera.mock.calls.length, names()]).toEqual([1, ['home']])
})

test('an expense that is not on the phone is fetched, and stays there', async () => {
  const { _id } = own(({ type_id, category_id }) => type_id === 1 && category_id)
  const isOnPhone = async () => (await modules.expenseRepository.getExpenseByIds([_id])).length === 1
  await file_manager.changeJSONInFile<Expense>('tickets', (list) => list.filter((one) => one._id !== _id))
  expenseModel.setData({ _id: 'open before' }, 'current_expense_from_json')
  await modules.expenseController.handleExternalExpense(_id, null, 'SOURCE_MAIL_ROBOT')
  expect([shownExpense(), await isOnPhone()]).toEqual([_id, true])

  const unknown = modules.expenseController.handleExternalExpense('../users', null, 'SOURCE_MAIL_ROBOT')
  await expect(unknown).rejects.toMatchObject({ error_code: 'lang-default-error' })
})

test('a link opens its expense over the form of another, and another photo keeps what was typed there', async () => {
  const [first, second] = expenses.filter(
    (one) => one.user_id === 101 && one.type_id === 0 && one.status_id === 1 && !one.report_id,
  )
  await controller.detail('slide:right', first!._id)
  handleOpenURL(`zelvantoapp://expense/${second!._id}`)
  await expect.poll(shownExpense).toBe(second!._id)
  expect(app_history.history.at(-1)?.params[1]).toBe(second!._id)

  await userEvent.fill(field('comments')!, 'With the team')
  field('comments')!.blur()
  await controller.detail('slideV:down', second!._id, '', true, true)
  await saveTicket(second!._id, false, false, false)
  await expect
    .poll(async () => (await onServer()).find((one) => one._id === second!._id)?.comments)
    .toBe('With the team')
  expect(globalConfig.templates.current).toBe('detail')
})
