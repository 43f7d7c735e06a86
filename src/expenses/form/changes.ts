import { isEqual, isObject, mapValues, omit, omitBy, pick, without } from 'lodash-es'
import type { Category } from '../../core/records/category'
import type { Expense } from '../../core/records/expense'
import type { TaxLine } from '../../core/records/tax_model'
import { modules } from '../../core/registry'
import { expenseModel } from '../../core/state_models'
import { storedRecord } from '../../core/stored_record'
import { fieldsBeyond } from '../../navigation/forms'
import { isUntouched } from '../../navigation/typed_forms'
import { toCents } from '../../ui/values/taxes'
import { hasRates, rateFields } from '../currency/amount_fields'
import { companyCurrency } from '../currency/ticket_currency'
import type { Draft } from '../sending/save_expense'

/** Forms hold texts: an unticked box and an empty field say as much as no value. */
const textOf = (value: unknown): string => (value == null || value === false ? '' : String(value))

/** "12.50" is the stored 12.5 only where the form has a number: in a receipt's number a leading zero counts. */
function isSame(value: unknown, stored: unknown, isNumber: boolean): boolean {
  if (isObject(value) || isObject(stored)) return isEqual(value, stored) || (isNothing(value) && isNothing(stored))
  if (textOf(value) === textOf(stored)) return true
  // A server may store 1 for yes.
  if (typeof value === 'boolean') return value === ['true', '1'].includes(String(stored))
  return isNumber && !isNothing(value) && !isNothing(stored) && Number(value) === Number(stored)
}

const isNumberIn = (form: HTMLElement, name: string) =>
  form.querySelector(`input[type="number"][name="${CSS.escape(name)}"]`) !== null

const isNothing = (value: unknown) => textOf(value) === '' || (isObject(value) && Object.keys(value).length === 0)

/** The clock of a form shows no seconds. */
const isSameMoment = (date: unknown, stored: unknown) => textOf(date).slice(0, 16) === textOf(stored).slice(0, 16)

/** The form has a line for each rate, also without a base, and shows cents only. */
const basesOf = (taxes: TaxLine[] | undefined) =>
  (taxes ?? []).map(({ p, b }) => [Number(p), toCents(Number(b))]).filter(([, base]) => base !== 0)

const areSameTaxes = (taxes: TaxLine[] | undefined, stored: TaxLine[] | undefined) =>
  isEqual(basesOf(taxes), basesOf(stored))

const isSameIn = (form: HTMLElement, stored: Partial<Expense>, key: string, value: unknown): boolean => {
  if (key === 'date') return isSameMoment(value, stored.date)
  if (key === 'taxes') return areSameTaxes(value as TaxLine[], stored.taxes)
  return isSame(value, stored[key as keyof Expense], isNumberIn(form, key))
}

/** Custom fields that say the same as before keep their stored values: forms hold texts in the place of numbers. */
const changedFields = (form: HTMLElement, fields: Record<string, unknown>, stored: Record<string, unknown>) =>
  mapValues(fields, (value, key) =>
    key in stored && isSame(value, stored[key], isNumberIn(form, `custom_fields.${key}`)) ? stored[key] : value,
  )

/** A draft always has these, also when the form has no field for them. */
const fieldsOf = {
  taxes: '#taxes-block',
  tax_model_id: '#taxes-block',
  date: '[name="date"]',
  card_id: '[name="card_id"]',
}

/** The form names a tax model also for an expense that has no taxes: one from abroad doesn't get those of the company. */
const hasNoTaxes = (stored: Partial<Expense>, { taxes }: Draft): boolean =>
  stored.tax_model_id == null && !expenseModel.getData('taxModel') && areSameTaxes(taxes, stored.taxes)

/** The custom fields that an expense has by its type or its category, and loses when it gets another. */
function passingFields({ category_id }: Partial<Expense>): string[] {
  const ofCompany = modules.entityController.getCompanyCustomFields() || []
  const former = modules.categoryRepository.findCategory(category_id, storedRecord<Category[]>('categories', []))
  const ofFormer = former?.category_company_fields?.[0]?.fields ?? []
  return [...ofCompany, ...ofFormer.filter(({ is_deleted }) => !is_deleted).map(({ key }) => key)]
}

/** One changes with the others: the record may have got another rate since the form was opened. */
const exchangeFields = ['amount', 'currency', ...rateFields] as const

/**
 * A company with a single currency sees only what was paid abroad makes there. Where its user corrects that, it is all
 * that is known: what was exchanged for it, and at which rate, belonged to the former amount.
 */
function withoutExchange(form: HTMLElement, stored: Partial<Expense>, changes: Partial<Draft>): Partial<Draft> {
  const isForeign = Boolean(stored.currency) && stored.currency !== companyCurrency()
  if (!('amount' in changes) || !isForeign || hasRates(form)) return {}
  return { currency: companyCurrency(), rate: '', rate_amount: '', rate_datetime: '', rate_source: '' }
}

/**
 * What a form changes in the expense that it shows. Everything else stays out of its save, so that it can't undo what has
 * happened to the expense elsewhere.
 */
export function changesIn(form: HTMLElement, draft: Draft): Draft {
  const stored = expenseModel.getData('current_expense_from_json')
  const missing = Object.entries(fieldsOf).flatMap(([key, field]) => (form.querySelector(field) ? [] : key))
  // A new expense has a date also where its form has no field for one.
  if (!stored) return omit(draft, without(missing, 'date')) as Draft
  const shown = omit(draft, missing, hasNoTaxes(stored, draft) ? 'tax_model_id' : [])
  const { _id, type_id, status_id } = draft
  const beyond = fieldsBeyond(form, stored.custom_fields)
  // A draft lacks those that have been emptied.
  const emptied = mapValues(omit(stored.custom_fields, Object.keys(beyond)), () => '')
  const isMoved = (['type_id', 'category_id'] as const).some(
    (key) => key in draft && !isSameIn(form, stored, key, draft[key]),
  )
  const custom_fields = {
    ...(isMoved ? omit(beyond, passingFields(stored)) : beyond),
    ...changedFields(form, { ...emptied, ...draft.custom_fields }, stored.custom_fields ?? {}),
  }
  const changes = omitBy({ ...shown, custom_fields }, (value, key) => isSameIn(form, stored, key, value))
  const exchange = exchangeFields.some((key) => key in changes) ? pick(shown, exchangeFields) : {}
  const all = isUntouched(form) ? {} : { ...changes, ...exchange, ...withoutExchange(form, stored, changes) }
  return { ...all, _id, type_id, status_id } as Draft
}
