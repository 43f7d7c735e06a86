import { globalConfig } from '../../core/config/global'
import { features } from '../../core/features'
import { fieldPermission } from '../../core/field_permissions'
import type { DefaultField } from '../../core/records/field'
import { modules } from '../../core/registry'
import { settingsRepository } from '../../core/settings'
import type { ExpenseFormData } from './template_data'

const { INVOICE_ID, ALLOWANCE_ID } = globalConfig.entities

export const isAllowance = ({ entity }: Pick<ExpenseFormData, 'entity'>): boolean => entity.id === ALLOWANCE_ID

export const templateOf = (data: ExpenseFormData): string => (isAllowance(data) ? 'allowanceExpenseDetail' : 'detail')

/** What the company has set for a built-in field, and what its user may do there. */
export function formField(data: ExpenseFormData, key: string, field: DefaultField = data.entity.fields[key] ?? {}) {
  const { permissions = [] } = field
  return {
    ...field,
    isShown: fieldPermission(permissions, 'show'),
    isMandatory: fieldPermission(permissions, 'mandatory'),
    isLocked: modules.dynamicFieldsController.isFieldLockedForEdit(data, key, permissions, 'edit'),
  }
}

/**
 * The amount that the user types, in the currency of the expense: saved as `amount` where that is the company's, and as
 * `rate_amount` where the form converts it.
 */
export function amountLine(data: ExpenseFormData) {
  const { ticket, entity, company_currency, ticket_currency } = data
  const { amount = {}, rate_amount } = entity.fields
  const hasRates = !isAllowance(data) && features.hasFeature(features.FEATURE_MULTI_CURRENCY)
  const isForeign = hasRates && ticket_currency !== company_currency
  const own = (isForeign && rate_amount) || amount
  const isCharged =
    Boolean(ticket.zel_card_id) && settingsRepository.getSettings('disable_amount_edition_if_zel_card_expense', false)
  const line = formField(data, 'amount', {
    ...own,
    decimals: own.decimals ?? amount.decimals,
    permissions: own.permissions ?? amount.permissions,
  })
  const converted = formField(data, 'amount')
  // Some expenses from abroad are stored with the company's amount only.
  const isUnknown = Boolean(Number(ticket.amount)) && !Number(ticket.rate_amount)
  return {
    ...line,
    // Without it there is nothing to convert.
    isMandatory: line.isMandatory || (converted.isMandatory && !isUnknown),
    isAllowance: isAllowance(data),
    name: isForeign ? 'rate_amount' : 'amount',
    stored: isForeign ? ticket.rate_amount : ticket.amount,
    isLocked: line.isLocked || isCharged,
    currency: hasRates ? ticket_currency : company_currency,
    hasRates,
    // What a company card has paid keeps its currency.
    mayChangeCurrency: !isCharged && ticket.source !== 'SOURCE_ZEL_CARD' && !converted.isLocked,
  }
}

/** Nothing to switch: only one type is allowed, or the expense may not be changed. */
export const isTypeFixed = (
  allowedTypes: number[] | undefined,
  { expenseLockedForEdit, noEditableExpense }: ExpenseFormData,
): boolean => Boolean(noEditableExpense || expenseLockedForEdit) || allowedTypes?.length === 1

export const getNumberLabel = (typeId: unknown): string =>
  Number(typeId) === INVOICE_ID ? 'lang-bill-number' : 'lang-ticket-number'

export const getTypeLabel = (typeId: unknown): string =>
  ({ [INVOICE_ID]: 'lang-bill', [ALLOWANCE_ID]: 'lang-allowance' })[Number(typeId)] ?? 'lang-ticket'
