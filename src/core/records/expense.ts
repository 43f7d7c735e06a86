import type { Alert } from './alert'
import { type Card, cardShape } from './card'
import { _id, moment, number, record, type Shape } from './shape'
import type { TaxLine, TaxModel } from './tax_model'

/**
 * An expense ("ticket") as the server gives it and the file `tickets` keeps it. The server sends null
 * where it has nothing; a record made on the phone may lack the field.
 */
export interface Expense {
  /** "localId_", the milliseconds and some digits of chance until the server has given one. */
  _id: string
  /** The server's, the same as `_id`; absent on a record made on the phone. */
  id?: string | number
  user_id: number
  company_id: number
  department_id?: number | null
  cost_center_id?: number | '' | null
  /** 0 receipt, 1 invoice, 2 mileage, 4 allowance; null on a company card's expense without its picture. */
  type_id: number | null
  /** See `tickets.status` of the configuration. */
  status_id: number
  /** -1 = none yet, null = the mail robot found none; 0 on mileage. */
  category_id: number | null
  /** "YYYY-MM-DD HH:mm:ss"; the file is sorted by it. */
  date?: string | null
  name?: string | null
  cif?: string | null
  country_code?: string | null
  ticket_num?: string | null
  comments?: string | null
  description?: string | null
  recapitulative_invoice_external_id?: string | null

  /** In the company's currency. */
  amount: number
  currency?: string | null
  rate?: string | null
  rate_amount?: string | null
  rate_currency?: string | null
  rate_datetime?: string | null
  rate_source?: string | null
  tax_model_id?: number | string | null
  taxes?: TaxLine[]

  payment_method?: string | null
  payment_method_id?: number
  /** The user's bank card. */
  card_id?: number | null
  card?: Card | null
  /** The company payment card that made the expense. */
  zel_card_id?: number | null
  /** Card movements that it is reconciled with; for an expense of a company card, the payment that has made it. */
  movement_ids?: string[] | { movement_id: string }[]
  /** 0 no, 1 yes, 2 with mismatches, 3 not possible, 4 company card, 5 outside the app. */
  conciliation_status?: number | null
  /** Decides whether the employee gets it back; without it the payment method does. */
  payable?: boolean | null

  report_id?: string | null
  /** The server could not put it into the report that it was meant for. */
  assign_report_failure?: boolean
  travel_id?: string | null
  custom_fields?: Record<string, unknown>

  /** The picture on the phone; its last segment names the file. */
  local_path?: string | null
  /** The picture on the server. */
  remote_path?: string | null
  remote_uri?: string | null
  /** The pages, when there are several. */
  images?: ExpenseImage[] | null
  /** What was read from the picture. */
  ocr?: ReadReceipt | null
  attachments?: ExpenseAttachment[]
  alerts?: Alert[] | null

  /** "SOURCE_APP", "SOURCE_ZEL_CARD", "SOURCE_MAIL_ROBOT", "SOURCE_GESTOR" or "SOURCE_UNKNOWN". */
  source?: string
  locked_for_edit?: boolean | number
  locked_for_delete?: boolean | number
  created_at?: string
  updatedAt?: string
  deleted_at?: string | null

  /** Mileage. */
  distance?: number | null
  unit_price?: number | string | null
  is_round_trip?: boolean
  vehicle_type_id?: number | null
  usual_route_id?: string | null
  origin?: string | null
  destination?: string | null

  /** Not on the server yet, or changed since. */
  unsync?: boolean
  /** What the server has to take over from the phone, by the names that `fieldsOf` gives it. */
  changed?: string[]
  /** Those of them that only the app has filled in: what others have entered there meanwhile stays. */
  filled?: string[]
  /** What it was before it was saved on the phone, where it is pending until the server has it. */
  status_before?: number
  /** The report in which the server has it, since it was saved on the phone. */
  report_before?: string | null
  /** Ids that it had before: a screen of this window or another may still know it by one of them. */
  earlier_ids?: string[]
  /** The server has not answered to its deletion; "taken back" once it has been saved since. */
  deletion?: 'unanswered' | 'taken back'
  /**
   * Sent once its user has saved it: they were still entering it, or a change to it, when their session ended, or the
   * server may have it already, and only they can tell.
   */
  unfinished?: boolean
  /** Why it can't be sent as it is, in words, and the fields that are wrong. */
  refusal?: { reason: string; fields: string[] }
}

/** What is known of a receipt: its picture, and what has been read from it. Only a part is stored with its expense. */
export interface ReadReceipt {
  /** The picture on the phone. */
  local_path?: string | null
  remote_path?: string | null
  remote_uri?: string | null
  /** The pages, when there are several. */
  images?: ExpenseImage[]
  /** Every page, and where the extraction service keeps it. */
  dextano_images?: ExpenseImage[]
  /** The category that its user has chosen before the form opened. */
  categoryId?: string
  /** Nobody has looked at the picture: there was no network, or the service has failed. */
  unread?: boolean
  /** Its `date` is only the day on which it was read. */
  unread_date?: boolean

  /** Of the words that were looked for. */
  locale?: string
  version?: string
  type_id?: number
  business_name?: string | null
  business_info?: { country?: string }
  cif?: string | null
  ticket_num?: string | null
  /** "YYYY-MM-DD HH:mm" */
  date?: string | null
  /** "HH:mm" */
  hour?: string | null
  amount?: number | null
  currency?: string
  tax_model?: TaxModel | null
  /** Each list in the receipt's order. */
  ocr_taxes?: Partial<Record<'taxes' | 'bases' | 'quotas', (number | string)[]>>
  /** What the extraction service has found, as fields of an expense. */
  extracted_data?: Partial<Expense>
}

export interface ExpenseImage {
  local_path?: string | null
  remote_path?: string
  remote_uri?: string
}

export interface ExpenseAttachment {
  id: string
  bucket: string
  /** Its last segment is the file's name. */
  route: string
  /** "ATTACHMENTS_" and the format. */
  type: string
  /** "GENERIC" = added by a person. */
  attachment_category: string
}

export const expenseShape: Shape<Expense> = {
  _id,
  user_id: number,
  company_id: number,
  department_id: number,
  cost_center_id: number,
  type_id: number,
  status_id: number,
  category_id: number,
  amount: number,
  payment_method_id: number,
  card_id: number,
  zel_card_id: number,
  conciliation_status: number,
  distance: number,
  vehicle_type_id: number,
  date: moment,
  // Both say that the service has the picture.
  remote_path: (value, { remote_uri }) => value ?? remote_uri ?? value,
  created_at: moment,
  card: record(cardShape),
}
