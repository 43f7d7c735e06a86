import dayjs from 'dayjs'
import localizedFormat from 'dayjs/plugin/localizedFormat'
// Its plugins for distances in time and other forms of dates come with `helpers/late`.
import type {} from 'dayjs/plugin/relativeTime'
import utc from 'dayjs/plugin/utc'
import { logError } from '../core/logging'

dayjs.extend(localizedFormat)
dayjs.extend(utc)

/** The date library, as everybody in the app uses it. */
export { dayjs }

/** English comes with the library. */
const locales: Record<string, () => Promise<unknown>> = {
  en: async () => undefined,
  es: () => import('dayjs/locale/es'),
  'es-mx': () => import('dayjs/locale/es-mx'),
  pt: () => import('dayjs/locale/pt'),
  'pt-br': () => import('dayjs/locale/pt-br'),
  fr: () => import('dayjs/locale/fr'),
  it: () => import('dayjs/locale/it'),
  ca: lowerCaseCatalan,
  eu: () => import('dayjs/locale/eu'),
  de: () => import('dayjs/locale/de'),
}

/** The library writes Catalan months with capitals, which nobody else does. */
async function lowerCaseCatalan() {
  const { default: locale } = await import('dayjs/locale/ca')
  const lower = (names: readonly string[] = []) => names.map((name) => name.toLowerCase())
  const months = { months: lower(locale.months), monthsShort: lower(locale.monthsShort) }
  dayjs.locale({ ...locale, ...months } as typeof locale, undefined, true)
}

let wanted = 'en'

/**
 * Dates speak a language from now on, given by its full code ("pt-br"); a region without a locale of its own
 * speaks that of its language.
 */
export async function setDateLocale(code: string): Promise<void> {
  const name = [code, code.split('-')[0]].find((known) => known && Object.hasOwn(locales, known)) ?? 'en'
  wanted = name
  try {
    await locales[name]?.()
    if (wanted === name) dayjs.locale(name)
  } catch (error) {
    logError(error, 'localization.dates')
  }
}

/**
 * A date as the server writes it, in local time: `isUTC` tells how it was meant. One that is missing is invalid; by
 * itself the library takes it for this moment.
 */
export const localDate = (date: string | null | undefined, isUTC: unknown) =>
  isUTC ? dayjs.utc(date ?? null).local() : dayjs(date ?? null)
