import {
  difference,
  get,
  isMatchWith,
  isObject,
  isPlainObject,
  maxBy,
  omit,
  omitBy,
  pick,
  union,
  unionBy,
} from 'lodash-es'
import { getActiveCompanyId } from '../../core/current_user'
import { file_manager } from '../../core/files/file_manager'
import { readList, readSharedList } from '../../core/files/read_list'
import type { Expense } from '../../core/records/expense'
import { dayjs } from '../../ui/dates'
import { isLocal } from './expense_ids'
import { laidOver, ofPhone } from './own_changes'
import { type Stored, storedAs } from './server_record'

/**
 * New expenses that went out, until it is known what became of them. When an answer is lost, the server may have the
 * expense all the same, and this is how the phone finds it there. A list of its own: whoever edits the expense
 * meanwhile replaces its record, and a short list is written quickly.
 */
export interface Sent {
  /** The phone's own id. */
  _id: string
  /** As it went out. */
  expense: Expense
  /** When the server had made the newest expense that the phone knew by then: a time of the server's own clock. */
  since?: string
  /** What the server has made of it; absent as long as its answer is missing. */
  stored?: Stored
  /** The user has deleted it since, and the server doesn't know yet. */
  deleted?: boolean
  /** When it went out, in milliseconds; 0 once it is known that no answer comes. */
  wentOut?: number
  /** When its user has stopped waiting for a slow server, in milliseconds. */
  gaveUp?: number
}

/** A slow server goes on with what nobody waits for any more: sent again meanwhile, it would be there twice. */
const isAtWork = ({ stored, gaveUp = 0 }: Sent): boolean => !stored && Math.abs(Date.now() - gaveUp) < 60_000

const file = 'sent-expenses'

/** Those of the company at work: the server tells of no others. */
export async function readSent(): Promise<Sent[]> {
  const company = getActiveCompanyId()
  return (await readList<Sent>(file)).filter(({ expense }) => Number(expense.company_id) === company)
}

const changeSent = (change: (sent: Sent[]) => Sent[]) => file_manager.changeJSONInFile<Sent>(file, change, null)

const changeOne = (id: string, more: Partial<Sent>) =>
  changeSent((sent) => sent.map((one) => (one._id === id ? { ...one, ...more } : one)))

/** Notes new expenses before they are sent, so that an app that is closed on the way knows of them at its next start. */
export async function noteSent(expenses: Expense[]): Promise<void> {
  const created = expenses.filter(isLocal)
  if (created.length === 0) return
  const known = (await readSharedList<Expense>('tickets')).filter((expense) => !isLocal(expense))
  const since = maxBy(known, 'created_at')?.created_at
  const wentOut = Date.now()
  const sent: Sent[] = created.map((expense) => ({ _id: expense._id, expense, since, wentOut }))
  await changeSent((before) => unionBy(sent, before, '_id'))
}

export const noteAnswer = (id: string, stored: Stored): Promise<unknown> =>
  changeOne(id, { stored: pick(stored, ['_id', 'id', 'created_at', 'report_id', 'remote_path', 'remote_uri']) })

/** `isSlow`: the server may still store it. */
export const noteFailure = (id: string, isSlow: boolean): Promise<unknown> =>
  changeOne(id, { wentOut: 0, ...(isSlow && { gaveUp: Date.now() }) })

/**
 * An app that is closed on the way, and opened again at once, would ask for what has yet to arrive: until the last of
 * these is there or lost.
 */
export async function arrivalOfSent(): Promise<void> {
  const times = (await readSent()).map(({ stored, wentOut = 0 }) => (stored ? 0 : wentOut))
  const left = Math.max(0, ...times) + 10_000 - Date.now()
  // The phone's clock may have been set back since.
  if (left > 0 && left <= 10_000) await new Promise((resolve) => setTimeout(resolve, left))
}

/** False when it never went out. */
export async function noteDeletion(id: string): Promise<boolean> {
  const wasSent = (await readList<Sent>(file)).some(({ _id }) => _id === id)
  if (wasSent) await changeOne(id, { deleted: true })
  return wasSent
}

/** What became of them is known. */
export async function forgetSent(ids: string[]): Promise<void> {
  const known = new Set(ids.filter((_id) => isLocal({ _id })))
  if (known.size > 0) await changeSent((sent) => sent.filter(({ _id }) => !known.has(_id)))
}

/** Looks among the server's records for those that the phone doesn't know and that were made of what it has sent. */
export function findAnswers(sent: Sent[], onPhone: Expense[], onServer: Expense[]): Sent[] {
  if (sent.length === 0) return sent
  const known = new Set([...onPhone, ...sent.flatMap(({ stored }) => stored ?? [])].map(({ _id }) => _id))
  const unknown = onServer.filter(({ _id }) => !known.has(_id))
  return sent.map((one) => {
    const place = one.stored ? -1 : unknown.findIndex((record) => isMadeOf(record, one))
    return place < 0 ? one : { ...one, stored: unknown.splice(place, 1)[0]! }
  })
}

/**
 * After a look at the server's list: forgets all whose fate is known now. Those that still have to be deleted there stay,
 * and those that a slow server may yet store.
 */
export async function noteFound(found: Sent[]): Promise<void> {
  const settled = new Set(found.filter((one) => !isAtWork(one)).map(({ _id }) => _id))
  if (settled.size === 0) return
  const toDelete = found.filter(({ deleted, stored }) => deleted && stored)
  await changeSent((sent) => [...toDelete, ...sent.filter(({ _id }) => !settled.has(_id))])
}

/** Gives the phone's records the ids that the server has given them. */
export function withAnswers(onPhone: Expense[], sent: Sent[]): Expense[] {
  const answered = new Map(sent.map((one) => [one._id, one]))
  return onPhone.map((expense) => {
    const { expense: before, stored } = answered.get(expense._id) ?? {}
    return before && stored ? storedAs(expense, before, stored) : expense
  })
}

/** The server sets these itself, or may refuse them without refusing the expense. */
// biome-ignore format: names fill the lines
const ofServer = [
  ...ofPhone, '_id', 'id', 'status_id', 'created_at', 'updatedAt', 'source', 'report_id', 'travel_id',
  'images', 'remote_path', 'remote_uri', 'ocr', 'attachments', 'alerts', 'card', 'payable', 'conciliation_status',
  'movement_ids', 'locked_for_edit', 'locked_for_delete',
]

/** The phone's clock may be wrong, and the server's goes back an hour in autumn. */
const isOlder = ({ created_at }: Expense, since: string) => dayjs(created_at).isBefore(dayjs(since).subtract(1, 'day'))

const isMadeOf = (record: Expense, { expense, since }: Sent): boolean =>
  isMatchWith(record, omit(expense, ofServer), isSameValue) && !(since && isOlder(record, since))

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

const isSameMinute = (one: string, other: string) =>
  /^\d{4}-\d\d-\d\d \d\d:\d\d/.test(one) && one.slice(0, 16) === other.slice(0, 16)
