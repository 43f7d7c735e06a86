import { isEqual } from 'lodash-es'
import { file_manager } from '../core/files/file_manager'
import { readList } from '../core/files/read_list'
import type { Expense } from '../core/records/expense'
import type { Report } from '../core/records/report'
import type { ReportStatus } from '../core/records/report_status'
import { settingsRepository } from '../core/settings'
import { getJSONFromLocalStorage } from '../core/storage'

/** Made on the phone, and not yet known to the server. */
export const isLocal = ({ _id }: Pick<Expense, '_id'>): boolean => _id.startsWith('localId_')

const OPEN = 0

/** Tells whether the report of an expense takes no changes any more, or has a status that nobody knows. */
export async function closedReportTest(): Promise<(expense: Expense) => boolean> {
  if (settingsRepository.getSettings('skip_filter_unsync_expenses_if_report_is_not_open')) return () => false
  const statuses = getJSONFromLocalStorage<ReportStatus[]>('report-statuses', [])
  const isOpen = ({ status_id }: Report) =>
    !status_id || Number(statuses.find(({ id }) => id === Number(status_id))?.type_id) === OPEN
  const reports = await readList<Report>('reports')
  const closed = new Set<unknown>(reports.filter((report) => !isOpen(report)).map(({ id }) => id))
  return ({ report_id }) => closed.has(report_id)
}

/** What the server has named new expenses since the app started. */
const serverIds = new Map<string, string>()

/** The id by which an expense is found now: a screen may still show it under the phone's own. */
export const currentId = (id: string): string => serverIds.get(id) ?? id

type Pictures = Pick<Expense, 'local_path' | 'images'>

const picturesOf = ({ local_path, images }: Pictures) => [local_path, ...(images ?? []).map((page) => page.local_path)]

/**
 * The phone's record, with what the server has already given it. A picture that has taken the place of the one sent
 * is not there yet.
 */
export function storedAs(expense: Expense, sent: Pictures, { _id, id, remote_path }: Expense): Expense {
  if (isLocal(expense)) serverIds.set(expense._id, _id)
  const isThere = remote_path && isEqual(picturesOf(expense), picturesOf(sent))
  return { ...expense, _id, id, remote_path: isThere ? remote_path : expense.remote_path }
}

type Change = (expense: Expense) => Expense

let changes: [ids: string[], change: Change][] = []
let lastWrite: Promise<unknown> = Promise.resolve()
let nextWrite: Promise<unknown> | undefined

/**
 * Changes the expense that has one of the ids. What comes in while the list is being written goes together into the
 * next write.
 */
export function changeExpense(ids: string[], change: Change): Promise<unknown> {
  changes.push([ids, change])
  nextWrite ??= lastWrite
    .catch(() => undefined)
    .then(() => {
      const batch = changes
      changes = []
      nextWrite = undefined
      lastWrite = file_manager.changeJSONInFile<Expense>('tickets', (expenses) => {
        for (const [ids, change] of batch) {
          const place = expenses.findIndex(({ _id }) => ids.includes(_id))
          if (place >= 0) expenses[place] = change(expenses[place]!)
        }
        return expenses
      })
      return lastWrite
    })
  return nextWrite
}
