import type { ReportStatus } from '../core/records/report_status'
import { isTicked } from '../ui/check_mark'
import { part } from '../ui/page'
import { loadPartialTemplate } from '../ui/templates'

/** Lets the user tick in the sheet which records to see; the panel action of that name shows them. */
export function offerStatuses(statuses: ReportStatus[], chosen: number[], action: string): void {
  loadPartialTemplate('status_filter', part('.page-in-page'), {
    action,
    statuses: statuses.map((status) => ({ ...status, chosen: chosen.includes(status.id) })),
  })
}

/** What the user has ticked when the sheet's button is tapped. */
export function tickedStatuses(button: HTMLElement): number[] {
  const choices = [...button.closest('.pip')!.querySelectorAll<HTMLElement>('.js-custom-check')]
  return choices.filter(isTicked).map(({ dataset }) => Number(dataset.id))
}
