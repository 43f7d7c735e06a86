const names = [
  'january',
  'february',
  'march',
  'april',
  'may',
  'june',
  'july',
  'august',
  'september',
  'october',
  'november',
  'december',
]

/** The English name that the text keys of months are built from; "" for anything but 1 to 12 and "01" to "12". */
export function getMonthByNumber(month: number | string | undefined): string {
  const number = /^(0?[1-9]|1[0-2])$/.test(String(month)) ? Number(month) : 0
  return names[number - 1] ?? ''
}

/** The year of a day, where a list has to say it: nobody writes the present one. */
export const yearUnlessThis = (day: string): string | undefined =>
  day.startsWith(String(new Date().getFullYear())) ? undefined : day.slice(0, 4)
