import { omit } from 'lodash-es'
import type { ExpenseAttachment, ExpenseImage, ReadReceipt } from '../../core/records/expense'
import type { TaxLine } from '../../core/records/tax_model'
import { dayjs } from '../../ui/dates'
import { withBase } from '../../ui/values/taxes'
import { isCardPaymentMethod } from '../payment/payment_methods'
import type { Draft } from '../sending/save_expense'

/** What belongs to an expense on a form, and has no field of its own there. */
interface BesideFields {
  taxes: TaxLine[]
  /** What was read from its picture. */
  ocr?: ReadReceipt | null
  /** The pages of its picture, when there are several. */
  images?: ExpenseImage[]
  attachments?: ExpenseAttachment[]
}

const wholeNumbers = [
  'type_id',
  'status_id',
  'category_id',
  'user_id',
  'company_id',
  'department_id',
  'cost_center_id',
  'payment_method_id',
  'tax_model_id',
  'vehicle_type_id',
  'zel_card_id',
]

/** The reading as it is stored: without what only served to fill the form. */
const notStored = ['images', 'dextano_images', 'ocr_extracted_data', 'extracted_data', 'tax_model']

/** The record of an expense, from the texts of its form. What is empty there is emptied in the record as well. */
export function draftOf(fields: Record<string, unknown>, beside: BesideFields): Draft {
  const { date, time, ...rest } = fields
  const moment = [date, time].filter(Boolean).join(' ')
  const amount = Number(fields.amount) || 0
  const numbers = wholeNumbers.filter((name) => name in fields).map((name) => [name, wholeNumber(fields[name])])
  const { taxes, ocr, images, attachments } = beside
  return {
    ...rest,
    ...Object.fromEntries(numbers),
    ...(fields.distance ? { distance: Number(fields.distance) } : {}),
    amount,
    date: dayjs(moment || Number.NaN).isValid() ? moment : dayjs().format('YYYY-MM-DD HH:mm:ss'),
    card_id: isCardPaymentMethod(fields.payment_method_id) ? wholeNumber(fields.card_id) || null : null,
    taxes: withBase(taxes, amount),
    ...(ocr?.local_path ? { ocr: omit(ocr, notStored) } : {}),
    ...(images?.length ? { images } : {}),
    ...(attachments ? { attachments } : {}),
  } as Draft
}

/** An empty text stays one: it tells the server to clear the field. */
function wholeNumber(value: unknown): number | '' {
  const number = Number.parseInt(String(value), 10)
  return Number.isNaN(number) ? '' : number
}
