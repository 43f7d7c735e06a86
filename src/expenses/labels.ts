import { androidVersionLowerThan } from '../core/android_version'
import { globalConfig } from '../core/config/global'
import type { Allowance } from '../core/records/allowance'
import type { Expense } from '../core/records/expense'
import { getLocalizedString } from '../ui/localization'
import { distanceUnit } from './amounts'

const { ticket, factura, km, dieta } = globalConfig.tickets.types

const inMiles = () => distanceUnit() === 'MI'

/** The key of the sentence for an empty list of one kind, or of all. */
export function getNoItemsLabel(typeId: unknown): string {
  if (typeId === ticket) return 'lang-no-tickets'
  if (typeId === factura) return 'lang-no-bills'
  if (typeId !== km) return 'lang-no-expenses'
  return inMiles() ? 'lang-no-mileage' : 'lang-no-km'
}

/** What an expense without a name is called. */
export function getNewTypeText(typeId: number, categoryId: number, allowances: Allowance[] = []): string {
  if (typeId === dieta) return allowances.find(({ id }) => id === categoryId)?.name ?? ''
  if (typeId === km) return getLocalizedString(inMiles() ? 'lang-new-mi' : 'lang-new-km')
  const keys: Record<number, unknown> = globalConfig.tickets.type_new_text
  return getLocalizedString(String(keys[typeId]))
}

/** Mileage needs no picture, and an allowance only when the company wants one. */
export function lacksPhoto(expense: Expense, allowances: Allowance[] = []): boolean {
  if (expense.type_id === km || expense.remote_path) return false
  return expense.type_id !== dieta || (allowances.find(({ id }) => id === expense.category_id)?.photo ?? false)
}

/** Pictures that did not come through the app, or a card, have no certificate. */
export const isNotHomologated = ({ image_source }: { image_source?: string }): boolean =>
  ['SOURCE_MAIL_ROBOT', 'SOURCE_GESTOR', 'SOURCE_UNKNOWN'].includes(image_source ?? '')

/** The outline that tells receipts from invoices; older phones have drawings of their own. */
export function getIconFrameByEntity(typeId: unknown): string {
  const frames: Record<number, string> = { [ticket]: 'icon-marco-ticket', [factura]: 'icon-marco-factura' }
  const frame = frames[Number.parseInt(String(typeId), 10)] ?? ''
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
