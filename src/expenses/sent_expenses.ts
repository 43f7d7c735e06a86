import { groupBy, pick, unionBy } from 'lodash-es'
import { file_manager } from '../core/files/file_manager'
import { readList } from '../core/files/read_list'
import type { Expense } from '../core/records/expense'
import { isLocal, storedAs } from './unsent_expenses'

/**
 * New expenses as they were last sent. When the answer to one is lost, the server may have it all the same, and this
 * is how the phone finds it there. A list of its own: whoever edits the expense meanwhile replaces its record.
 */
const file = 'sent-expenses'

const traits = ['type_id', 'date', 'amount', 'category_id', 'cif', 'local_path'] as const
export type Sent = Pick<Expense, '_id' | 'images' | (typeof traits)[number]>

/** Before they are sent: an app that is closed on the way has to know it at the next start. */
export async function noteSent(expenses: Expense[]): Promise<void> {
  const sent: Sent[] = expenses.filter(isLocal).map((expense) => pick(expense, ['_id', 'images', ...traits]))
  if (sent.length > 0) await file_manager.changeJSONInFile<Sent>(file, (before) => unionBy(sent, before, '_id'), null)
}

/** What became of them is known. */
export async function forgetSent(expenses: Expense[]): Promise<void> {
  const ids = new Set(expenses.filter(isLocal).map(({ _id }) => _id))
  if (ids.size > 0)
    await file_manager.changeJSONInFile<Sent>(file, (sent) => sent.filter(({ _id }) => !ids.has(_id)), null)
}

export const readSent = (): Promise<Sent[]> => readList(file)

/** Whether an expense was sent before and still has no id of the server's. */
export function isAnswerMissing(sent: Sent[], onPhone: Pick<Expense, '_id'>[]): boolean {
  const ids = new Set(sent.map(({ _id }) => _id))
  return onPhone.some(({ _id }) => ids.has(_id))
}

/**
 * Gives expenses whose answer was lost the ids that the server has given them: a record there that the phone doesn't
 * know, and that is like the one sent.
 */
export function adoptLostAnswers(sent: Sent[], onPhone: Expense[], onServer: Expense[]): Expense[] {
  if (!isAnswerMissing(sent, onPhone)) return onPhone
  const asSent = new Map(sent.map((expense) => [expense._id, expense]))
  const known = new Set(onPhone.map(({ _id }) => _id))
  const unknown = groupBy(
    onServer.filter(({ _id }) => !known.has(_id)),
    likeness,
  )
  return onPhone.map((expense) => {
    const before = asSent.get(expense._id)
    const stored = before && unknown[likeness(before)]?.shift()
    return stored ? storedAs(expense, before, stored) : expense
  })
}

/** The server may answer a number as a text, nothing as an empty text, and a time with its seconds. */
function likeness(expense: Omit<Sent, '_id'>): string {
  const { date, amount } = expense
  const values = { ...pick(expense, traits), date: date?.slice(0, 16), amount: Number(amount).toFixed(2) }
  return traits.map((trait) => values[trait] ?? '').join('\n')
}
