import { expect, test, vi } from 'vitest'
import { drawPage } from '../../test/page'
import { startSession } from '../../test/session'
import { expenseAtHand } from '../core/expense_at_hand'
import { file_manager } from '../core/files/file_manager'
import { ocr, type Reading } from '../core/receipt_reading'
import type { Expense } from '../core/records/expense'
import { addToController, type Modules, register } from '../core/registry'
import { expenseModel } from '../core/state_models'
import { saveJSONInLocalStorage } from '../core/storage'
import { app_history } from '../navigation/history'
import { dayjs } from '../ui/dates'
import { confirmPicture } from './confirm_picture'
import { saveImagePreview } from './pages'

register('userController', { getCurrentUserId: () => 1 } as Modules['userController'])
register('expenseController', { comesFromAnZelCardExpense: () => false } as Modules['expenseController'])
const reader = {
  handleOcrWarnings: () => false,
  async readReceipt(reading: Reading) {
    delete ocr.getData().unread
    ocr.setDataProperty('date', '2026-03-05 14:52')
    ocr.endReading(reading)
  },
}
await file_manager.initialize()

const open = vi.fn(async () => true)
addToController({ newTicket: open, detail: open })

const photograph = () => saveImagePreview(`data:image/jpeg;base64,${btoa('a picture')}`)

test.each([
  ['is signed once it has been read', true, false, 1],
  ['that gives way to another while it is read is not', false, false, 0],
  ['is not signed where the extraction service reads it', true, true, 0],
])('a receipt %s', async (_what, stays, activate_dextano, times) => {
  drawPage()
  const { requests } = startSession(({ path }) => ({ body: path.includes('sign') ? { IdDocument: 'd1' } : {} }))
  saveJSONInLocalStorage({ settings: { settings: { app: { activate_dextano } } } }, 'current_user')
  const signed = () => requests.filter(({ path }) => path.includes('/sign/')).length
  app_history.history = [{ name: 'newTicket', params: [], has_animation: false, expense: expenseAtHand() }]
  let endReading = () => {}
  const reads = new Promise<void>((resolve) => {
    endReading = resolve
  })
  register('ocr', {
    ...reader,
    async readReceipt(reading: Reading) {
      await reads
      ocr.endReading(reading)
    },
  } as unknown as Modules['ocr'])
  photograph()
  const confirmed = confirmPicture()
  await new Promise((resolve) => setTimeout(resolve, 100))
  expect(signed()).toBe(0)
  if (!stays) ocr.resetData()
  endReading()
  await confirmed
  if (times === 0) await new Promise((resolve) => setTimeout(resolve, 100))
  await expect.poll(signed).toBe(times)
})

const today = dayjs().format('YYYY-MM-DD')

test.each([
  ['a new expense begins with today, which gives way to the day of its receipt', 'newTicket', undefined],
  ['a stored expense keeps the day that its user has changed', 'detail', today],
])('%s', async (_what, form, day) => {
  drawPage()
  startSession()
  app_history.history = ['home', form, 'preview'].map((name) => ({ name, params: ['', '7'], expense: expenseAtHand() }))
  expenseModel.setData({
    date: today,
    ...(form === 'detail' && { current_expense_from_json: { _id: '7' } as Expense }),
  })
  register('ocr', reader as unknown as Modules['ocr'])
  photograph()
  await confirmPicture()
  expect(open).toHaveBeenCalled()
  expect(expenseModel.getData('date')).toBe(day)
})
