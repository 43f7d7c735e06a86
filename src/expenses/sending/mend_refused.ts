import { difference, map, union, uniq } from 'lodash-es'
import { companyHeader } from '../../core/current_user'
import { file_manager } from '../../core/files/file_manager'
import type { Expense } from '../../core/records/expense'
import { modules } from '../../core/registry'
import { failureOf } from '../../core/requests/answers'
import { sessionAtWork } from '../../core/session_at_work'
import { expensesOnServer } from './download_expenses'
import { companyOf, isLocal } from './expense_ids'
import { asNew } from './server_record'
import type { Upload } from './upload_expenses'

async function isReportGone(id: string, company: number): Promise<boolean> {
  try {
    await modules.reportRepository.getReportFromApi(id, companyHeader(company))
    return false
  } catch (failure) {
    return failureOf(failure).status === 404
  }
}

/** The reports of refused expenses that the server no longer has. */
async function goneReports(uploads: Upload[]): Promise<Set<unknown>> {
  const refused = uploads.filter(({ failure }) => failureOf(failure).status === 422)
  const companies = new Map(refused.flatMap(({ sent }) => (sent.report_id ? [[sent.report_id, companyOf(sent)]] : [])))
  const answers = await Promise.all([...companies].map(async ([id, of]) => ((await isReportGone(id, of)) ? id : [])))
  return new Set(answers.flat())
}

/** Where a gateway has lost its service, nothing seems to be there: the server's lists tell what is gone. */
async function goneExpenses(missing: Expense[]): Promise<Set<string>> {
  const there = await Promise.all(uniq(missing.map(companyOf)).map(expensesOnServer)).catch(() => [null])
  return new Set(there.includes(null) ? [] : difference(map(missing, '_id'), map(there.flat(), '_id')))
}

/**
 * Mends what the phone can by itself: expenses of reports that were deleted elsewhere do without one, and those that were
 * saved after their own deletion go up as new. Resolves with them as they can be sent now, by the ids that they had.
 */
export async function mendRefused(uploads: Upload[], isWanted: boolean): Promise<Map<string, Expense>> {
  const session = sessionAtWork()
  const idsOf = (test: (upload: Upload) => unknown) => uploads.filter(test).map(({ sent }) => sent._id)
  const missing = uploads.flatMap(({ sent, failure }) =>
    !isLocal(sent) && failureOf(failure).status === 404 && (isWanted || sent.deletion === 'taken back') ? sent : [],
  )
  const [reports, gone] = await Promise.all([goneReports(uploads), goneExpenses(missing)])
  session.throwIfAborted()
  for (const id of reports) await modules.reportController.forgetReport(String(id))
  const outside = new Set(idsOf(({ sent, failure }) => failure && reports.has(sent.report_id)))
  const mended = new Map<string, Expense>()
  if (gone.size + outside.size === 0) return mended
  await file_manager.changeJSONInFile<Expense>('tickets', (expenses) =>
    expenses.map((expense) => {
      const isOutside = outside.has(expense._id)
      // The server's record may still name the report.
      const free =
        isOutside && expense.changed ? { ...expense, changed: union(expense.changed, ['report_id']) } : expense
      const now = gone.has(expense._id) ? asNew(free) : free
      if (now !== expense || isOutside) mended.set(expense._id, now)
      return now
    }),
  )
  return mended
}
