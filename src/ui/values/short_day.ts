import { getLocalizedString } from '../localization'
import { getMonthByNumber } from './months'

/** A day as the user's language writes it: "30 Dec 2026", "Dec 30, 2026". */
export function shortDay(date: Date): string {
  if (Number.isNaN(date.getTime())) return ''
  const month = getLocalizedString(`lang-${getMonthByNumber(date.getMonth() + 1)}-short`).replace('.', '')
  const parts: Record<string, unknown> = { j: date.getDate(), M: month, Y: date.getFullYear() }
  return getLocalizedString('lang-date-format', 'j M Y').replace(/[jMY]/g, (letter) => String(parts[letter]))
}
