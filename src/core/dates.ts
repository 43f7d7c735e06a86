const twoDigits = (value: number) => String(value).padStart(2, '0')

/** The parts of a date in UTC. */
export const getGMTDateObj = (date = new Date()) => ({
  year: date.getUTCFullYear(),
  month: twoDigits(date.getUTCMonth() + 1),
  day: twoDigits(date.getUTCDate()),
  hour: twoDigits(date.getUTCHours()),
  min: twoDigits(date.getUTCMinutes()),
  sec: twoDigits(date.getUTCSeconds()),
})
