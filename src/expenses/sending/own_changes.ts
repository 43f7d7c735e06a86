import { difference, intersection, isEmpty, isEqual, isObject, mapKeys, omitBy, pickBy, union } from 'lodash-es'
import type { Expense } from '../../core/records/expense'
import { exchangeFields } from '../currency/amount_fields'
import { isLocal } from './expense_ids'

/** What only the phone knows of an expense. */
export const ofPhone = [
  'unsync',
  'changed',
  'status_before',
  'report_before',
  'earlier_ids',
  'deletion',
  'unfinished',
  'refusal',
] as const

/** Right only with one another: one's own amount at somebody else's rate would be neither's. */
const together: readonly (readonly string[])[] = [
  [...exchangeFields, 'rate_currency', 'taxes', 'tax_model_id', 'distance', 'unit_price'],
  ['payment_method', 'payment_method_id', 'card_id'],
  ['local_path', 'remote_path', 'remote_uri', 'images'],
]

const ofNobody = [...ofPhone, '_id', 'id', 'status_id', 'created_at', 'updatedAt']

const company = 'custom_fields.'

/** The fields by their names on forms: the company's own are fields like the others. */
const fieldsOf = ({ custom_fields, ...fields }: Partial<Expense>): Record<string, unknown> => ({
  ...fields,
  ...mapKeys(custom_fields ?? {}, (_, key) => company + key),
})

/** A form writes an empty text where the server has null, and a text where it has a number. */
const plain = (value: unknown) => (isObject(value) ? (isEmpty(value) ? '' : value) : String(value ?? ''))

/** The names of the fields in which two records of an expense differ, and of those that go with them. */
export function fieldsApart(one: Partial<Expense>, other: Partial<Expense>): string[] {
  const [before, now] = [fieldsOf(one), fieldsOf(other)]
  const names = union(Object.keys(before), Object.keys(now))
  const apart = difference(
    names.filter((name) => !isEqual(plain(before[name]), plain(now[name]))),
    ofNobody,
  )
  return union(apart, ...together.filter((group) => intersection(group, apart).length > 0))
}

/**
 * An expense that has been changed on the phone, to be sent. It notes which fields the server has to take over: others may
 * have changed the rest since. One that waits without such a note, from an older version of the app, goes as it is.
 */
export function asChanged(before: Expense, after: Expense): Expense {
  const { changed = before.unsync ? undefined : [] } = before
  const isNoted = changed !== undefined && !isLocal(before)
  return { ...after, unsync: true, ...(isNoted && { changed: union(changed, fieldsApart(before, after)) }) }
}

/** The server's record with what has been changed on the phone. */
export function laidOver(record: Expense, expense: Expense): Expense {
  const { changed = [], status_before, custom_fields } = expense
  const isOwn = (prefix: string) => (_: unknown, name: string) => changed.includes(prefix + name)
  const hasOwnFields = changed.some((name) => name.startsWith(company))
  return {
    ...expense,
    ...omitBy(record, isOwn('')),
    ...(hasOwnFields && {
      custom_fields: { ...omitBy(record.custom_fields, isOwn(company)), ...pickBy(custom_fields, isOwn(company)) },
    }),
    ...(status_before !== undefined && { status_before: record.status_id }),
  }
}
