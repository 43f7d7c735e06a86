import { globalConfig } from '../../core/config/global'
import { features } from '../../core/features'
import { fieldPermission } from '../../core/field_permissions'
import type { Expense } from '../../core/records/expense'
import type { DefaultField } from '../../core/records/field'
import { modules } from '../../core/registry'
import { settingsRepository } from '../../core/settings'
import { decimalsOf } from '../../ui/values/money'
import { getDecimalsOrDefault } from '../../ui/values/numbers'
import type { ExpenseFormData } from './form_data'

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
 * What the company has set for an amount in another currency than its own. The limits of its own say nothing there, and
 * where that has no cents, others still do.
 */
const amountAbroad = ({ amount = {}, rate_amount = {} }: ExpenseFormData['entity']['fields']): DefaultField => ({
  ...rate_amount,
  decimals: rate_amount.decimals ?? Math.max(getDecimalsOrDefault(amount.decimals), 2),
  permissions: rate_amount.permissions ?? amount.permissions,
})

const hasRates = (data: ExpenseFormData): boolean =>
  !isAllowance(data) && features.hasFeature(features.FEATURE_MULTI_CURRENCY)

const isForeign = (data: ExpenseFormData): boolean => hasRates(data) && data.ticket_currency !== data.company_currency

/**
 * The amount that the user types, in the currency of the expense: saved as `amount` where that is the company's, and as
 * `rate_amount` where the form converts it.
 */
export function amountLine(data: ExpenseFormData) {
  const { ticket, entity, category, company_currency, ticket_currency } = data
  const name = isForeign(data) ? 'rate_amount' : 'amount'
  const line = formField(data, 'amount', name === 'amount' ? entity.fields.amount : amountAbroad(entity.fields))
  const currency = hasRates(data) ? ticket_currency : company_currency
  const converted = formField(data, 'amount')
  const isCharged =
    Boolean(ticket.zel_card_id) && settingsRepository.getSettings('disable_amount_edition_if_zel_card_expense', false)
  // Some expenses from abroad are stored with the company's amount only.
  const isUnknown = Boolean(Number(ticket.amount)) && !Number(ticket.rate_amount)
  return {
    ...line,
    // Without it there is nothing to convert.
    isMandatory: line.isMandatory || (converted.isMandatory && !isUnknown),
    isAllowance: isAllowance(data),
    name,
    stored: ticket[name],
    places: decimalsOf({ currency, decimals: line.decimals }),
    isLocked: line.isLocked || isCharged,
    currency,
    hasRates: hasRates(data),
    // What a company card has paid keeps its currency, and some categories know only that of the company.
    mayChangeCurrency:
      !isCharged && ticket.source !== 'SOURCE_ZEL_CARD' && !converted.isLocked && category?.multicurrency !== false,
  }
}

/** What the amount makes in the company's currency. As long as that is the only one, this line waits for the other amount. */
export function convertedLine(data: ExpenseFormData, { amount, rate_amount }: Partial<Expense>) {
  const { entity, company_currency, ticket_currency } = data
  const { isLocked } = formField(data, 'amount')
  const currency = company_currency
  if (ticket_currency === company_currency)
    return { ...amountAbroad(entity.fields), name: 'rate_amount', isLocked, currency }
  const isMissing = amount == null && Boolean(Number(rate_amount))
  return { ...entity.fields.amount, name: 'amount', stored: amount, isMissing, isLocked, currency }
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
