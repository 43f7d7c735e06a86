import { dayjs, inOwnForm } from '../dates'
import { getLocalizedString } from '../localization'

/** A day as the user's language writes it: "30 Dec 2026", "Dec 30, 2026", "30. Dez. 2026". */
export function shortDay(date: Date): string {
  const day = dayjs(date)
  if (!day.isValid()) return ''
  const parts: Record<string, string> = { j: 'D', M: 'MMM', Y: 'YYYY' }
  const format = getLocalizedString('lang-date-format', 'j M Y').replace(/[jMY]/g, (letter) => parts[letter]!)
  return day.format(inOwnForm(format))
}
