const two = (value: number) => String(value).padStart(2, '0')

/** "YYYY-MM-DD HH:mm:ss" in local time, as records carry it. */
export const stamp = (date: Date) =>
  `${dayOf(date)} ${two(date.getHours())}:${two(date.getMinutes())}:${two(date.getSeconds())}`

export const dayOf = (date: Date) => `${date.getFullYear()}-${two(date.getMonth() + 1)}-${two(date.getDate())}`

/**
 * Midnight, some days ago. In the first week of a month nothing has happened since it began: the newest month would
 * hardly have an expense in it.
 */
export function daysAgo(days: number): Date {
  const now = new Date()
  const today = now.getDate()
  const quiet = days > 0 && today <= 7 ? today - 1 : 0
  return new Date(now.getFullYear(), now.getMonth(), today - days - quiet)
}

export const at = (day: Date, hours: number, minutes = 0) =>
  new Date(day.getFullYear(), day.getMonth(), day.getDate(), hours, minutes)
