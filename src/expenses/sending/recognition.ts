import { difference, get, isMatchWith, isObject, isPlainObject, omit, omitBy, pick, union } from 'lodash-es'
import type { Expense } from '../../core/records/expense'
import { dayjs } from '../../ui/dates'
import { pictureName } from './expense_pictures'
import { fieldsOf, laidOver, ofPhone } from './own_changes'

/** The server sets these itself, or may refuse them without refusing the expense. */
// biome-ignore format: names fill the lines
const ofServer = [
  ...ofPhone, '_id', 'id', 'status_id', 'created_at', 'updatedAt', 'source', 'report_id', 'travel_id',
  'images', 'remote_path', 'remote_uri', 'ocr', 'attachments', 'alerts', 'card', 'payable', 'conciliation_status',
  'movement_ids', 'locked_for_edit', 'locked_for_delete',
]

/** The phone's clock may be wrong, and the server's goes back an hour in autumn. */
const isOlder = ({ created_at }: Expense, since: string) => dayjs(created_at).isBefore(dayjs(since).subtract(1, 'day'))

/** What tells one receipt from another. All of it can be corrected at a desk, but hardly all at once. */
// biome-ignore format: names fill the lines
const telling = [
  'date', 'amount', 'name', 'cif', 'ticket_num', 'comments', 'category_id', 'payment_method_id', 'origin', 'destination',
  'distance', 'custom_fields',
]

/** Made by a card, an e-mail or an office: it can be of the same payment all the same. */
const isFromElsewhere = ({ source }: Expense, expense: Expense) =>
  source !== expense.source && ['SOURCE_ZEL_CARD', 'SOURCE_MAIL_ROBOT', 'SOURCE_GESTOR'].includes(source ?? '')

/** A time that somebody has chosen, or that was read from a receipt; midnight stands there when nobody has. */
const hasTime = ({ date }: Expense) => / (?!00:00)\d\d:\d\d/.test(date ?? '')

export interface Likeness {
  /** How many of its fields are others now; 0: it is as it was sent, or has the same picture. */
  apart: number
  /** Otherwise it may as well be another one of its kind. */
  isSure: boolean
}

/**
 * How much a record of the server resembles an expense that was sent, before which the server had made others by `since`.
 * Nothing where it was made of something else. What differs may have been corrected since: nobody changes the name of the
 * picture, and two receipts of one minute are hardly half the same.
 */
export function likenessOf(record: Expense, expense: Expense, since?: string): Likeness | undefined {
  if (since && isOlder(record, since)) return undefined
  const isAsSent = (fields: object) => isMatchWith(record, fields, isSameValue)
  const [own, theirs] = [expense, record].map(({ local_path }) => local_path && pictureName(local_path))
  if (own ? own === theirs : isAsSent(omit(expense, ofServer))) return { apart: 0, isSure: true }
  if ((own && theirs) || isFromElsewhere(record, expense)) return undefined
  const entered = omitBy(fieldsOf(pick(expense, telling)), isNothing)
  const there = fieldsOf(record)
  const changed = Object.keys(entered).filter((name) => !isMatchWith(there, pick(entered, [name]), isSameValue))
  const isSure = hasTime(expense) && !changed.includes('date')
  const kept = Object.keys(entered).length - changed.length
  const isAlike = kept > changed.length || (isSure && kept === changed.length)
  return isAlike ? { apart: 1 + changed.length, isSure } : undefined
}

/** Whether the server has what the user has changed, of which only the answer was lost. Pictures are looked after apart. */
export function hasArrived(record: Expense, expense: Expense): boolean {
  const own = expense.changed ? laidOver(record, expense) : expense
  const entered = omit(own, difference(ofServer, ['attachments', 'report_id']))
  return isSame(pick(record, Object.keys(entered)), entered)
}

/** To the cent and the last part. Only what is empty, and what is a number, can be written in several ways. */
function isSame(one: unknown, other: unknown): boolean {
  if (isNothing(one) || isNothing(other)) return isNothing(one) && isNothing(other)
  if (isObject(one) && isObject(other))
    return union(Object.keys(one), Object.keys(other)).every((key) => isSame(get(one, [key]), get(other, [key])))
  const isNumber = [one, other].some((value) => typeof value === 'number' || /^-?\d*\.\d+$/.test(String(value)))
  if (isNumber) return Number(one) === Number(other)
  return one === other || isSameMinute(String(one), String(other))
}

/**
 * The server may answer a number as a text and with fewer decimals, nothing as an empty text or record, and a time
 * with its seconds. Of lists and records the parts are compared.
 */
function isSameValue(one: unknown, other: unknown): boolean | undefined {
  if (isNothing(one) || isNothing(other)) return isNothing(one) && isNothing(other)
  // A field of the company's own that was left empty may be missing from the answer.
  if (isPlainObject(one) && isPlainObject(other))
    return isMatchWith(one as object, omitBy(other as object, isNothing), isSameValue)
  if (isObject(one) && isObject(other)) return undefined
  const [first, second] = [String(one).trim(), String(other).trim()]
  return first === second || Math.abs(Number(one) - Number(other)) < 0.01 || isSameMinute(first, second)
}

const isNothing = (value: unknown): boolean => !value || (isObject(value) && Object.values(value).every(isNothing))

/** A day without a time comes back with midnight. */
function minuteOf(value: string): string | undefined {
  const [, day, time = '00:00'] = /^(\d{4}-\d\d-\d\d)(?: (\d\d:\d\d).*)?$/.exec(value) ?? []
  return day && `${day} ${time}`
}

const isSameMinute = (one: string, other: string) => minuteOf(one) !== undefined && minuteOf(one) === minuteOf(other)
