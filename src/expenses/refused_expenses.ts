import { companyHeader } from '../core/current_user'
import { file_manager } from '../core/files/file_manager'
import type { Expense } from '../core/records/expense'
import { modules } from '../core/registry'
import { failureOf, isRefusal } from '../core/requests/answers'
import { reasonOf } from '../core/requests/forbidden'
import { reasonForRefusal, showDialog } from '../navigation/feedback'
import { markField } from '../navigation/forms'
import { getLocalizedString } from '../ui/localization'
import { PictureMissing } from './expense_pictures'
import { getNewTypeKey, wordFor } from './labels'
import { asNew, currentId, isLocal } from './unsent_expenses'
import type { Upload } from './upload_expenses'

/** Its report has gone on its way since: until that comes back, or the user chooses another one, the expense stays here. */
export class ReportClosed extends Error {
  override name = 'ReportClosed'
}

/** Refused for the moment: for its token, because the expense is gone, or because the server has too much to do. */
const passing = [401, 404, 408, 429]

/** Why an expense can't be sent as it is; nothing where it only has to be sent again. */
function reasonAgainst({ sent, failure }: Upload): string | undefined {
  if (failure instanceof PictureMissing) return getLocalizedString('lang-picture-missing')
  if (failure instanceof ReportClosed) return getLocalizedString('lang-report-closed')
  const { status, answer } = failureOf(failure)
  if (!isRefusal(failure) || passing.includes(status!)) return undefined
  // Whose account has been switched off gets a text, not the code.
  const ofAccount = reasonOf(answer)
  if (ofAccount) return getLocalizedString(ofAccount[1])
  const reasons = Object.values(answer?.errors ?? {}).flat()
  return (
    reasons.filter((reason) => typeof reason === 'string').join('\n') ||
    reasonForRefusal(failure) ||
    getLocalizedString(status === 403 ? 'lang-unauthorized' : `lang-save-${wordFor(sent.type_id)}-error`)
  )
}

/**
 * Marks what the server refuses for good with the reason, until it is sent or saved anew. Resolves with those that have
 * another reason than before: their user doesn't know yet.
 */
export async function noteRefusals(uploads: Upload[]): Promise<Expense[]> {
  const refused = uploads.flatMap((upload) => {
    const { sent, failure } = upload
    const reason = reasonAgainst(upload)
    if (!reason || reason === sent.refusal?.reason) return []
    return { ...sent, refusal: { reason, fields: Object.keys(failureOf(failure).answer?.errors ?? {}) } }
  })
  if (refused.length === 0) return []
  await file_manager.changeJSONInFile<Expense>('tickets', (expenses) => {
    const reasons = new Map(refused.map(({ _id, refusal }) => [currentId(_id, expenses), refusal]))
    return expenses.map((one) => (reasons.has(one._id) ? { ...one, refusal: reasons.get(one._id) } : one))
  })
  return refused
}

/** Whether the server no longer has the report that an expense was refused with. */
async function isReportGone(id: string): Promise<boolean> {
  try {
    await modules.reportRepository.getReportFromApi(id, companyHeader())
    return false
  } catch (failure) {
    return failureOf(failure).status === 404
  }
}

async function goneReports(uploads: Upload[]): Promise<Set<unknown>> {
  const refused = uploads.filter(({ failure }) => failureOf(failure).status === 422)
  const ids = new Set(refused.flatMap(({ sent }) => sent.report_id || []))
  const answers = await Promise.all([...ids].map(async (id) => ((await isReportGone(id)) ? id : [])))
  return new Set(answers.flat())
}

/**
 * Mends what the phone can by itself: expenses of reports that were deleted elsewhere do without one, and those that were
 * saved after their own deletion go up as new. Resolves with them as they can be sent now, by the ids that they had.
 */
export async function mendRefused(uploads: Upload[], isWanted: boolean): Promise<Map<string, Expense>> {
  const reports = await goneReports(uploads)
  for (const id of reports) await modules.reportController.forgetReport(String(id))
  const isGone = ({ sent, failure }: Upload) =>
    !isLocal(sent) && failureOf(failure).status === 404 && (isWanted || sent.deletion === 'taken back')
  const toMend = new Map(
    uploads
      .filter((upload) => isGone(upload) || reports.has(upload.sent.report_id))
      .map((upload) => [upload.sent._id, isGone(upload) ? asNew : (expense: Expense) => expense]),
  )
  const mended = new Map<string, Expense>()
  if (toMend.size === 0) return mended
  await file_manager.changeJSONInFile<Expense>('tickets', (expenses) =>
    expenses.map((expense) => {
      const now = toMend.get(expense._id)?.(expense)
      if (now) mended.set(expense._id, now)
      return now ?? expense
    }),
  )
  return mended
}

/** Shows on its form what the server has found wrong. */
export function markRefusedFields(form: HTMLElement, { refusal }: Partial<Expense>): void {
  for (const name of refusal?.fields ?? []) {
    const field = form.querySelector<HTMLInputElement>(`[name="${CSS.escape(name)}"]`)
    if (field) markField(field)
  }
}

const nameOf = ({ name, type_id }: Expense): string => name || getLocalizedString(getNewTypeKey(Number(type_id)))

/** Tells of each expense why it stays on the phone, and which ones went without their report. */
export function tellOfRefusals(refused: Expense[], withoutReport: Expense[]): void {
  const parts = [
    refused.length > 0 && [
      getLocalizedString('lang-expenses-refused'),
      ...refused.map((expense) => `${nameOf(expense)}: ${expense.refusal?.reason}`),
    ],
    withoutReport.length > 0 && [getLocalizedString('lang-expenses-without-report'), ...withoutReport.map(nameOf)],
  ]
  const text = parts.flatMap((lines) => (lines ? lines.join('\n') : []))
  if (text.length > 0) void showDialog(text.join('\n\n'), getLocalizedString('lang-warning'))
}
