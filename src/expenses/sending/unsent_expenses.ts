import { isEqual, omit } from 'lodash-es'
import { readList } from '../../core/files/read_list'
import type { Alert } from '../../core/records/alert'
import type { Expense } from '../../core/records/expense'
import type { Report } from '../../core/records/report'
import { OPEN, type ReportStatus } from '../../core/records/report_status'
import { modules } from '../../core/registry'
import { settingsRepository } from '../../core/settings'
import { getJSONFromLocalStorage } from '../../core/storage'
import { dayjs } from '../../ui/dates'

/** Made on the phone, and not yet known to the server. */
export const isLocal = ({ _id }: Pick<Expense, '_id'>): boolean => _id.startsWith('localId_')

let lastMoment = 0

/** An id of the phone's own, never the same twice. */
export function newLocalId(): string {
  lastMoment = Math.max(Date.now(), lastMoment + 1)
  return `localId_${lastMoment}`
}

/**
 * Tells whether the report of an expense takes no changes any more, or has a status that nobody knows. Some companies let
 * their people mend what was refused, and what the form has saved there must not be lost.
 */
export async function closedReportTest(): Promise<(expense: Expense) => boolean> {
  if (settingsRepository.getSettings('skip_filter_unsync_expenses_if_report_is_not_open')) return () => false
  const statuses = getJSONFromLocalStorage<ReportStatus[]>('report-statuses', [])
  const isOpen = ({ status_id }: Report) =>
    !status_id || Number(statuses.find(({ id }) => id === Number(status_id))?.type_id) === OPEN
  const reports = await readList<Report>('reports')
  const closed = new Map<unknown, number>(
    reports.filter((report) => !isOpen(report)).map(({ id, status_id }) => [id, status_id]),
  )
  return ({ report_id, department_id }) => {
    const status = closed.get(report_id)
    return status !== undefined && !modules.reportStatusRepository.hasUserReportStatusPermission(status, department_id)
  }
}

/** What only the phone knows of an expense. */
export const ofPhone = ['unsync', 'status_before', 'report_before', 'earlier_ids', 'deletion', 'refusal'] as const

/** The expense of an id, which may be one that it had before: a screen can still show it under the phone's own. */
export const findExpense = (id: string, expenses: Expense[]): Expense | undefined =>
  expenses.find(({ earlier_ids }) => earlier_ids?.includes(id)) ?? expenses.find(({ _id }) => _id === id)

/** The id by which an expense is found now. */
export const currentId = (id: string, expenses: Expense[]): string => findExpense(id, expenses)?._id ?? id

/** The server's record in the place of the phone's, which is still found by the ids that it had. */
export function inPlaceOf({ _id, earlier_ids = [] }: Expense, record: Expense): Expense {
  const ids = _id === record._id ? earlier_ids : [...earlier_ids, _id]
  return ids.length > 0 ? { ...record, earlier_ids: ids } : record
}

/** The server has answered to a change that it has no such expense. */
const missing = new Set<string>()

export function noteMissing(ids: string[]): void {
  for (const id of ids) missing.add(id)
}

/** Deleted elsewhere: the server's list says the same. */
export const isGone = ({ _id }: Expense, onServer: Set<string>): boolean => missing.has(_id) && !onServer.has(_id)

/** The server has it no longer, and its user has gone on with it: it goes up like one that was never there. */
export function asNew(expense: Expense): Expense {
  const _id = newLocalId()
  // The picture and the alerts of the one before have gone with it.
  const alerts = expense.alerts?.map((alert) => ({ ...alert, id: newLocalId() }))
  const record = omit(expense, ['id', 'remote_path', 'remote_uri', 'conciliation_status', 'movement_ids', 'deletion'])
  return inPlaceOf(expense, { ...record, ...(alerts && { alerts }), _id, report_before: null, unsync: true })
}

type Pictures = Pick<Expense, 'local_path' | 'images'>
type Sent = Pictures & Pick<Expense, 'alerts'>

/** The files of an expense's picture, page by page. */
export function pagesOf({ local_path, images }: Pictures): string[] {
  const pages = (images ?? []).flatMap((page) => page.local_path ?? [])
  return pages.length > 1 ? pages : local_path ? [local_path] : []
}

export const pictureName = (path: string): string => path.slice(path.lastIndexOf('/') + 1)

/** What the phone has to know of the server's record to go on with its own. */
export type Stored = Pick<Expense, '_id' | 'id' | 'created_at' | 'report_id' | 'remote_path' | 'remote_uri' | 'alerts'>

/** An expense has one live alert of a rule; some rules have several conditions, each with its own. */
const isOfSameRule = (one: Alert) => (other: Alert) =>
  one.alert_types_company_id === other.alert_types_company_id && one.extra_data?.rule_id === other.extra_data?.rule_id

/** The phone's alerts with the server's ids. Those that the phone has dropped since, the server has to take back. */
function alertsAsStored(current: Alert[], sent: Alert[], stored: Alert[]): Alert[] {
  const live = stored.filter(({ deleted_at }) => !deleted_at)
  const dropped = live.filter((alert) => sent.some(isOfSameRule(alert)) && !current.some(isOfSameRule(alert)))
  const deleted_at = dayjs().format('YYYY-MM-DD HH:mm:ss')
  return [
    ...current.map((alert) => ({ ...alert, id: live.find(isOfSameRule(alert))?.id ?? alert.id })),
    ...dropped.map((alert) => ({ ...alert, deleted_at })),
  ]
}

/**
 * The phone's record, with what the server has already given it. A picture that has taken the place of the one sent
 * is not there yet.
 */
export function storedAs(expense: Expense, sent: Sent, stored: Stored): Expense {
  const { _id, id, created_at = expense.created_at, remote_path, remote_uri } = stored
  const isThere = remote_path && isEqual(pagesOf(expense), pagesOf(sent))
  const alerts = alertsAsStored(expense.alerts ?? [], sent.alerts ?? [], stored.alerts ?? [])
  return inPlaceOf(expense, {
    ...expense,
    _id,
    id,
    created_at,
    report_before: stored.report_id,
    ...(isThere ? { remote_path, remote_uri } : {}),
    ...(alerts.length ? { alerts } : {}),
  })
}
