/** A line of a list that the user writes: a text for each column. */
export type Line = Record<string, string>

const endsWithTime = /^(?:(.+) )?(\d{1,2}[:h]\d.*)$/
const beginsWithDate = /^([\d./-]{6,}) (.+)$/

/** The columns "date" and "time" are kept as one text, under "date". */
export function joinMoment({ date = '', time = '', ...line }: Line, columns: string[]): Line {
  if (!columns.includes('date') && !columns.includes('time')) return line
  return { ...line, date: [date, time].filter(Boolean).join(' ') }
}

/** Whatever goes where, joining the two gives the same text again. */
export function splitMoment(line: Line, columns: string[]): Line {
  if (!columns.includes('time')) return line
  const moment = (line.date ?? '').trim()
  if (!columns.includes('date')) return { ...line, time: moment }
  const [, date = '', time = ''] = endsWithTime.exec(moment) ?? beginsWithDate.exec(moment) ?? [moment, moment]
  return { ...line, date, time }
}
