/** A date-time "YYYY-MM-DD HH:mm:ss" cut into its parts; parts that the text lacks are empty. */
export function parseMySQLDate(text: string) {
  return {
    year: text.slice(0, 4),
    month: text.slice(5, 7),
    day: text.slice(8, 10),
    hour: text.slice(11, 13),
    min: text.slice(14, 16),
    sec: text.slice(17, 19),
  }
}

const twoDigits = (value: number) => String(value).padStart(2, '0')

/** The parts of a date in local time. */
export const getDateObj = (date = new Date()) => ({
  year: date.getFullYear(),
  month: twoDigits(date.getMonth() + 1),
  day: twoDigits(date.getDate()),
  hour: twoDigits(date.getHours()),
  min: twoDigits(date.getMinutes()),
  sec: twoDigits(date.getSeconds()),
})

/** The parts of a date in UTC. */
export const getGMTDateObj = (date = new Date()) => ({
  year: date.getUTCFullYear(),
  month: twoDigits(date.getUTCMonth() + 1),
  day: twoDigits(date.getUTCDate()),
  hour: twoDigits(date.getUTCHours()),
  min: twoDigits(date.getUTCMinutes()),
  sec: twoDigits(date.getUTCSeconds()),
})
