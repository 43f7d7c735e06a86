import groupBy from 'lodash-es/groupBy'
import { features } from '../core/features'
import { file_manager } from '../core/files/file_manager'
import type { Expense } from '../core/records/expense'
import type { Report } from '../core/records/report'
import type { ReportStatus } from '../core/records/report_status'
import { settingsRepository } from '../core/settings'
import { getJSONFromLocalStorage } from '../core/storage'

/** Made on the phone, and not yet known to the server. */
export const isLocal = ({ _id }: Expense): boolean => _id.startsWith('localId_')

/** What the API answers beside an expense. */
export const withAlerts = (): string =>
  features.hasFeature(features.FEATURE_APP_ALERTS) ? '?with=alerts,alerts.alertLevel,alerts.alertType' : ''

const OPEN = 0

/** The reports that take no change any more, or whose status nobody knows. */
async function closedReports(): Promise<Set<unknown>> {
  if (settingsRepository.getSettings('skip_filter_unsync_expenses_if_report_is_not_open')) return new Set()
  if (!(await file_manager.existsFile('reports.json'))) return new Set()
  const reports = await file_manager.readJSONFromFile<Report[]>('reports')
  const statuses = getJSONFromLocalStorage<ReportStatus[]>('report-statuses', [])
  const isOpen = ({ status_id }: Report) =>
    !status_id || Number(statuses.find(({ id }) => id === status_id)?.type_id) === OPEN
  return new Set(reports.filter((report) => !isOpen(report)).map(({ id }) => id))
}

/** Parts the waiting expenses into those to send and those whose report is no longer open. */
export async function chooseUploads(waiting: Expense[]): Promise<{ toSend: Expense[]; heldBack: Expense[] }> {
  const closed = waiting.length > 0 ? await closedReports() : new Set()
  const isHeldBack = ({ report_id }: Expense) => closed.has(report_id)
  return { toSend: waiting.filter((expense) => !isHeldBack(expense)), heldBack: waiting.filter(isHeldBack) }
}

const traits = ({ type_id, date, amount, category_id, cif, local_path }: Expense): string =>
  JSON.stringify([type_id, date || null, Number(amount), category_id, cif || null, local_path || null])

/**
 * An expense whose upload got no answer may be on the server all the same. When the server has a record like it
 * that the phone doesn't know, that is the one: it gives its id, so that the expense is not sent as a second one.
 */
export function adoptLostAnswers(onPhone: Expense[], onServer: Expense[]): Expense[] {
  const known = new Set(onPhone.map(({ _id }) => _id))
  const unknown = groupBy(
    onServer.filter(({ _id }) => !known.has(_id)),
    traits,
  )
  return onPhone.map((expense) => {
    const stored = expense.sent_at && isLocal(expense) ? unknown[traits(expense)]?.shift() : undefined
    return stored ? storedAs(expense, stored) : expense
  })
}

/** The phone's record, with what the server has already given it. */
export function storedAs(expense: Expense, { _id, remote_path }: Expense): Expense {
  const { sent_at, ...rest } = expense
  return { ...rest, _id, remote_path: remote_path ?? expense.remote_path }
}

type Change = (expense: Expense) => Expense

let changes: [id: string, change: Change][] = []
let lastWrite: Promise<unknown> = Promise.resolve()
let nextWrite: Promise<unknown> | undefined

/** Changes one expense of the list. What comes in while the list is being written goes together into the next write. */
export function changeExpense(id: string, change: Change): Promise<unknown> {
  changes.push([id, change])
  nextWrite ??= lastWrite
    .catch(() => undefined)
    .then(() => {
      const batch = changes
      changes = []
      nextWrite = undefined
      lastWrite = file_manager.changeJSONInFile<Expense>('tickets', (expenses) => {
        for (const [id, change] of batch) {
          const place = expenses.findIndex(({ _id }) => _id === id)
          if (place >= 0) expenses[place] = change(expenses[place]!)
        }
        return expenses
      })
      return lastWrite
    })
  return nextWrite
}
