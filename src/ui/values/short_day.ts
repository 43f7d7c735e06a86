import { dayjs } from '../dates'
import { getLocalizedString } from '../localization'

/** A day as the user's language writes it: "30 Dec 2026", "Dec 30, 2026". */
export function shortDay(date: Date): string {
  const day = dayjs(date)
  if (!day.isValid()) return ''
  const parts: Record<string, string> = { j: 'D', M: 'MMM', Y: 'YYYY' }
  return getLocalizedString('lang-date-format', 'j M Y').replace(/[jMY]/g, (letter) => day.format(parts[letter]))
}
