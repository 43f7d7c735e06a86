import { androidVersionLowerThan } from '../core/android_version'
import { globalConfig } from '../core/config/global'
import type { Allowance } from '../core/records/allowance'
import type { Expense } from '../core/records/expense'
import type { TextKey } from '../core/text_keys'
import { getLocalizedString } from '../ui/localization'
import { distanceUnit } from './currency/amounts'

const { status, status_text, types } = globalConfig.tickets
const { ticket, factura, km, dieta } = types

const inMiles = () => distanceUnit() === 'MI'

/** The key of the sentence for an empty list of one kind, or of all. */
export function getNoItemsLabel(typeId: unknown): TextKey {
  if (typeId === ticket) return 'lang-no-tickets'
  if (typeId === factura) return 'lang-no-bills'
  if (typeId !== km) return 'lang-no-expenses'
  return inMiles() ? 'lang-no-mileage' : 'lang-no-km'
}

/** The key of what a new expense of a kind is called; allowances go by their own names. */
export function getNewTypeKey(typeId: number): TextKey {
  const { 0: receipt, 1: invoice, 2: mileage } = globalConfig.tickets.type_new_text
  if (typeId === km) return inMiles() ? mileage.MI : mileage.KM
  return typeId === factura ? invoice : receipt
}

/** What an expense without a name is called. */
export const getNewTypeText = (typeId: number, categoryId: number, allowances: Allowance[] = []): string =>
  typeId === dieta ? allowanceName(categoryId, allowances) : getLocalizedString(getNewTypeKey(typeId))

export const allowanceName = (categoryId: number | null, allowances: Allowance[]): string =>
  allowances.find(({ id }) => id === categoryId)?.name ?? ''

/** Mileage needs no picture, and an allowance only when the company wants one. One that waits to be sent is there. */
export function lacksPhoto(expense: Expense, allowances: Allowance[] = []): boolean {
  const type_id = Number(expense.type_id)
  if (type_id === km || expense.remote_path || expense.local_path) return false
  return type_id !== dieta || (allowances.find(({ id }) => id === expense.category_id)?.photo ?? false)
}

/** Pictures that did not come through the app, or a card, have no certificate. */
export const isNotHomologated = ({ image_source }: { image_source?: string }): boolean =>
  ['SOURCE_MAIL_ROBOT', 'SOURCE_GESTOR', 'SOURCE_UNKNOWN'].includes(image_source ?? '')

/** The outline that tells receipts from invoices; older phones have drawings of their own. */
export function getIconFrameByEntity(typeId: unknown): string {
  const frames: Record<number, string> = { [ticket]: 'icon-marco-ticket', [factura]: 'icon-marco-factura' }
  const frame = frames[Number.parseInt(String(typeId), 10)]
  if (!frame) return ''
  return androidVersionLowerThan('8.0') ? `${frame}-legacy` : frame
}

const pictures: Record<number, string> = {
  [ticket]: 'no-tickets.svg',
  [factura]: 'no-bills.svg',
  [km]: 'no-mileage.svg',
  [dieta]: 'no-allowances.svg',
}

/** The picture above that sentence. */
export const getNoItemsPicture = (typeId: number): string => pictures[typeId] ?? 'no-expenses.svg'

/** What texts call a drive: "lang-save-km-ok". */
export const wordForMileage = () => (inMiles() ? 'mi' : 'km')

/** What the texts about a deletion call an expense of this type: "lang-delete-bill-ok". */
export function wordFor(typeId: unknown) {
  const type = Number(typeId)
  if (type === km) return wordForMileage()
  if (type === factura) return 'bill'
  return type === dieta ? 'allowance' : 'ticket'
}

const fromMailRobot = (id: unknown, source: unknown) => id === status.confirmado && source === 'SOURCE_MAIL_ROBOT'

export const expenseStatusKey = (id: number, source?: unknown): TextKey | '' =>
  fromMailRobot(id, source) ? 'lang-external' : (status_text[id] ?? '')
