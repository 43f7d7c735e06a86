import { get } from 'lodash-es'
import { ocr } from '../core/receipt_reading'
import { expenseModel, stateModel } from '../core/state_models'

/** What the app has read from the picture of the receipt. */
export const readFromPicture = ocr.getDataProperty

/** Nobody knows what the amount on the receipt makes in the company's currency: it isn't offered as if it were in that. */
export const spendReadAmount = (): void => expenseModel.setData(ocr.getDataProperty('local_path'), 'spent_picture')

export const isReadAmountSpent = (): boolean =>
  expenseModel.getData('spent_picture') === ocr.getDataProperty('local_path')

const isEmpty = (value: unknown) => value == null || value === ''

/** What a field of the form shows: the user's own entry, even an empty one, then the stored one, then the reading. */
export function getTicketParam(key: string, stored: unknown): unknown {
  const entered = stateModel('expenseModel').getData(key)
  if (entered !== undefined) return entered
  if (!isEmpty(stored)) return stored
  const hasOwnReading = expenseModel.getData('current_expense_from_json')?.ocr
  return (!hasOwnReading && get(ocr.getData(), key)) || ''
}
