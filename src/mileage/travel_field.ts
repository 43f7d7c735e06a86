import type { Report } from '../core/records/report'
import type { Travel } from '../core/records/travel'
import { settingsRepository } from '../core/settings'
import { openChoices } from '../navigation/choice_field'
import type { Tap } from '../navigation/routes'
import { getLocalizedString } from '../ui/localization'
import { getTravelsFromFile } from './travels'

/** Offers the user's travels for a report; companies can leave out those in some statuses. */
export async function selectTravel({ element }: Tap): Promise<void> {
  const statuses = settingsRepository.getSettings('add_travel_to_report_allowed_statuses')
  const isOffered = ({ status_id }: Travel) => !Array.isArray(statuses) || statuses.includes(status_id)
  const choices = (await getTravelsFromFile())
    .filter(isOffered)
    .map(({ id, name, code }) => ({ id, name, alsoFoundBy: code }))
  await openChoices(element, choices, getLocalizedString('lang-no-travel'))
}

/** The travel of a report as a field of its form. Once saved it stays; one that nobody knows here isn't lost. */
export const travelField = ({ report, travel }: { report: Partial<Report>; travel?: Travel }) => ({
  id: report.travel_id,
  text: travel?.name,
  isOnlyChoice: Boolean(report._id && travel),
})
