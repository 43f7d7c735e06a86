import { checkVAT, countries } from 'jsvat-next'

export type TaxId = string | null | undefined

/** Without blanks and without its first dash, in capitals. */
export const normalizeCif = (cif: TaxId): TaxId => (cif ? cif.replaceAll(' ', '').replace('-', '').toUpperCase() : cif)

const europe = 'ES PT FR IT DE GB NL BE AT PL IE GR SE DK FI CZ HU RO BG HR SK SI LT LV EE CY MT LU'
const others = 'MX AR CL CO PE BR UY EC VE PA CH NO US CA AD MC SM'
const leadingCountry = new RegExp(`^(?:${`${europe} ${others}`.replaceAll(' ', '|')})[-\\s]?`)

/** Without its country as well. Only for comparing, since a tax id may be written either way. */
export const normalizeCifForComparison = (cif: TaxId): TaxId => cif && normalizeCif(cif)!.replace(leadingCountry, '')

/** A service names the country before the tax id; forms don't. */
export function cleanCountryCodeFromCif(cif: string, countryCode: string): string {
  const trimmed = cif.trim()
  const own = trimmed.startsWith(countryCode) ? trimmed.slice(countryCode.length) : trimmed
  return own.replace(/\W/g, '')
}

const isVatNumber = (cif: string) => checkVAT(cif, countries).isValid

/** The country whose code begins the tax id, in its short form or in its long one. */
export const getCountryPrefix = (cif: string): string | null =>
  countries.filter(({ codes: [short, long] }) => cif.startsWith(short!) || cif.startsWith(long!)).at(-1)?.codes[0] ??
  null

/** A SIREN has nine digits, a SIRET fourteen; the last one proves the others. */
export function isFrenchTaxId(cif: string): boolean {
  if (!/^(FR)?([A-Z]{2})?\d+$/.test(cif)) return false
  const digits = cif.replace(/\D/g, '')
  if (digits.length !== 9 && digits.length !== 14) return false
  const sum = [...digits].reverse().reduce((total, digit, place) => {
    const weighted = Number(digit) * (place % 2 === 0 ? 1 : 2)
    return total + (weighted > 9 ? weighted - 9 : weighted)
  }, 0)
  return sum % 10 === 0
}

const companyOrPerson = '(?:[A-ZÑ&]{3}|[A-Z][AEIOU][A-Z]{2})'
const longMonth = '(?:0[13578]|1[02])(?:0[1-9]|[12]\\d|3[01])'
const shortMonth = '(?:0[469]|11)(?:0[1-9]|[12]\\d|30)'
const february = '02(?:0[1-9]|[12]\\d)'
const rfc = new RegExp(`^${companyOrPerson}\\d{2}(?:${longMonth}|${shortMonth}|${february})[A-Z\\d]{2}[\\dA]$`)

/** An RFC holds a name, a date and a key. */
export const isMexicanTaxId = (cif: string): boolean => rfc.test(cif)

/** `strict`: only tax ids of the given country will do. */
export function validateCif(cif: string, country: string, strict: boolean): boolean {
  const prefix = getCountryPrefix(cif)
  const origin = prefix ?? country
  if (origin === 'FR') return isFrenchTaxId(cif)
  if (origin === 'MX') return isMexicanTaxId(cif)
  if (strict) return isVatNumber(prefix === country ? cif : country + cif)
  return isVatNumber(cif) || isVatNumber(country + cif)
}
