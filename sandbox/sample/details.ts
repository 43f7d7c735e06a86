import { groupBy, pick } from 'lodash-es'
import type { Expense, ExpenseAttachment, ExpenseImage } from '../../src/core/records/expense.ts'
import { everyList, scaffolders } from './every_field.ts'
import { externalLists } from './fields.ts'
import type { Twins } from './messages.ts'
import { limitAlert } from './policy.ts'
import { money } from './spending.ts'

/**
 * What the service knows of an expense besides what was paid. One in eight still waits for its picture
 * and is pending.
 */
export function withDetails(expenses: Expense[]): void {
  const offers = groupBy(
    [...externalLists(), ...everyList()].filter((item) => item.active),
    'field',
  )
  const chosen = (field: string, index: number) => {
    const items = offers[field]!
    return [pick(items[index % items.length], ['id', 'label', 'value'])]
  }
  expenses.forEach((expense, index) => {
    if (expense.company_id === 11 && index % 3 === 0)
      expense.custom_fields = { project: chosen('project', index), billable: index % 2 === 0 }
    if (expense.company_id === scaffolders) {
      const client = { client: chosen('client', index), contract: chosen('contract', (index * 2) % 10) }
      expense.custom_fields = { site: chosen('site', index * 37), ...client, old_code: `A-${index}`, people: '2' }
    }
    const alert = expense.company_id === 11 ? limitAlert(expense, index + 1) : undefined
    if (alert) expense.alerts = [alert]
    if (expense.type_id !== 0 && expense.type_id !== 1) return
    if (index % 8 === 5) expense.status_id = 0
    else Object.assign(expense, picture(expense))
  })
}

/** What else people keep with some of their newest expenses: documents, further pages, what was read. */
export function withPapers(expenses: Expense[]): void {
  const photographed = expenses.filter((one) => one.remote_uri && one.source === 'SOURCE_APP').slice(0, 60)
  photographed.forEach((expense, index) => {
    if (index % 9 === 4) expense.attachments = [attached('presupuesto'), attached('albaran', 'GENERIC', 'JPG')]
    if (index % 7 === 3) expense.images = [0, 1].map((page) => picture(expense, page))
    if (index % 2 === 0 && expense.cif) expense.ocr = reading(expense)
  })
}

/** A supplier has sent the invoice of a meal whose receipt was photographed before. */
export function invoiceTwin(expenses: Expense[], _id: string): Twins | undefined {
  const lunches = expenses.filter(
    (one) => one.type_id === 0 && one.category_id === 102 && one.cif && one.source === 'SOURCE_APP',
  )
  const receipt = lunches.find((one) => !one.report_id) ?? lunches[0]
  if (receipt) receipt.report_id = null
  const own = { _id, id: _id, type_id: 1, ticket_num: 'F-2208', source: 'SOURCE_GESTOR', card_id: null, comments: null }
  return receipt && { receipt, invoice: { ...receipt, ...own, ocr: null, images: null, local_path: null } }
}

const attached = (name: string, attachment_category = 'GENERIC', format = 'PDF'): ExpenseAttachment => ({
  id: `${name}-4821`,
  bucket: 's3-mail-robot-otuput',
  route: `attachments/${name}-4821.${format.toLowerCase()}`,
  type: `ATTACHMENTS_${format}`,
  attachment_category,
})

/** What the phone has read from the picture; the form starts with it. */
function reading({ name, cif, ticket_num, date, amount, taxes = [], local_path, remote_path, remote_uri }: Expense) {
  const bases = taxes.map((line) => Number(line.b))
  return {
    local_path,
    remote_path,
    remote_uri,
    locale: 'es',
    version: '3.2.1',
    business_name: name,
    cif,
    ticket_num,
    date: date?.slice(0, 16),
    hour: date?.slice(11, 16),
    amount,
    currency: 'EUR',
    ocr_taxes: { taxes: taxes.map((line) => line.p), quotas: bases.map((base) => money(amount - base)), bases },
  }
}

/** It was taken with an earlier phone: this one has to download it. */
const picture = ({ _id, company_id, user_id }: Expense, page = 0): ExpenseImage => ({
  local_path: `/pictures/zelvanto_${company_id}_${user_id}_${_id}${page > 0 ? `_${page}` : ''}.jpg`,
  remote_path: `receipts/${_id}-${page}.jpg`,
  remote_uri: `/api/pictures/${_id}-${page}.jpg`,
})

/** What is known of a payment with a company's card before its holder has photographed the receipt. */
export const byCompanyCard = (description: string, zel_card_id = 501): Partial<Expense> => ({
  status_id: 4,
  type_id: null,
  category_id: -1,
  name: null,
  cif: null,
  ticket_num: null,
  comments: null,
  description,
  zel_card_id,
  payment_method: 'tarjeta',
  payment_method_id: 2,
  card_id: null,
  taxes: [],
  conciliation_status: 4,
  source: 'SOURCE_ZEL_CARD',
  local_path: null,
  remote_path: null,
  remote_uri: null,
  custom_fields: {},
  alerts: [],
  report_id: null,
})

/** The newest expenses of a person, made what they seldom are. */
export function withOddities(expenses: Expense[]): void {
  const receipts = expenses.filter((one) => one.type_id === 0 && one.currency === 'EUR')
  const oddities: Partial<Expense>[] = [
    byCompanyCard('COMPRA MERCADO CENTRAL'),
    {},
    {
      status_id: 5,
      type_id: 1,
      category_id: null,
      source: 'SOURCE_MAIL_ROBOT',
      attachments: [attached('factura', 'MAIL_ROBOT')],
    },
    byCompanyCard('ESTACION SUR CAFE'),
    {},
    {},
    { status_id: 3, comments: 'Cargo anulado por el comercio' },
    { locked_for_edit: true, locked_for_delete: true },
    { payable: false },
    {},
    { assign_report_failure: true, report_id: null },
  ]
  for (const [index, oddity] of oddities.entries()) Object.assign(receipts[index * 2] ?? {}, oddity)
}
