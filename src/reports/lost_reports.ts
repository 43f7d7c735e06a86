import type { Report } from '../core/records/report'
import { downloadReports } from './report_file'
import * as reportRepository from './report_repository'

/** New reports that were sent, by their forms: their names, and what the phone had before. */
const sent = new WeakMap<HTMLElement, { name: unknown; known: Set<string> }>()

const idsOf = (reports: Report[]) => new Set(reports.map(({ _id }) => _id))

/** Before a new report goes out: its answer may never come. */
export async function noteSent(form: HTMLElement, name: unknown): Promise<void> {
  sent.set(form, { name, known: idsOf(await reportRepository.getReportsFromFile()) })
}

/** The server has said no: one of that name is not this one. */
export const forgetSent = (form: HTMLElement): unknown => sent.delete(form)

/** The id that the server has given a report whose answer was lost: to save the form again must not make a second one. */
export async function createdAs(form: HTMLElement): Promise<string | undefined> {
  const before = sent.get(form)
  if (!before) return undefined
  const created = (await downloadReports()).find(({ _id, name }) => name === before.name && !before.known.has(_id))
  if (created) form.dataset.id = created._id
  return created?._id
}
