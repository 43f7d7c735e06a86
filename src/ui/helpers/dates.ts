import type { HelperDelegate } from 'handlebars/runtime'
import { globalConfig } from '../../core/config/global'
import { dayjs, localDate } from '../dates'
import { getLocalizedString } from '../localization'
import { escapeMarkup, safeMarkup } from '../templates'
import { getMonthByNumber } from '../values/months'

/** The name of a month as an element that a change of language translates in place. */
function monthName(month: string | undefined, form = '', classes = ''): string {
  const key = `lang-${getMonthByNumber(month)}${form}`
  return `<span class="${classes}tag-lang ${key}">${getLocalizedString(key)}</span>`
}

function monthAndYear(date: string, form?: string) {
  const [year, month] = date.split('-')
  return safeMarkup(`${monthName(month, form)} <span>${escapeMarkup(year)}</span>`)
}

/**
 * Months are "YYYY-MM" and days "YYYY-MM-DD". Most templates give a date alone: the call record then stands in
 * the place of the UTC flag and counts as true.
 */
export const dateHelpers: Record<string, HelperDelegate> = {
  /** Together with `toDate`, the month from its first day up to, not including, the next one's. */
  fromDate: (month: string) => `${month}-01`,
  toDate: (month: string) => dayjs(`${month}-01`).add(1, 'month').format('YYYY-MM-DD'),

  setMonthInSwiper: (date: string) => monthAndYear(date, '-short'),
  getMonth: (month: string) => monthAndYear(month),
  getDay(date: string) {
    const [, month, day = ''] = date.split('-')
    return safeMarkup(`${Number.parseInt(day, 10)} ${monthName(month, '', 'opacity-050 ')}`)
  },

  parseDate: (date: string, from: string, to: string) => dayjs(date, from).format(to),
  getShortCompleteDateTime: (date: string, isUTC: unknown) => localDate(date, isUTC).format(globalConfig.date_format),
  getTimeFromNow(date: string, isUTC: unknown) {
    const moment = localDate(date, isUTC)
    // The library finds a distance for an invalid date too: "a month ago".
    return moment.isValid() ? moment.fromNow() : moment.format()
  },
}
