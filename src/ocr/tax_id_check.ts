import { checkVAT, countries } from 'jsvat-next'
import { modules } from '../core/registry'
import { currentPage } from '../ui/page'
import { isDextanoActive } from './extraction_service'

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

/** The extraction service says of which country a tax id is; not every country's can be checked. */
function validateCifDextanoModel(cif: string): boolean {
  const country = currentPage().querySelector<HTMLInputElement>('input[name="country_code"]')?.value ?? ''
  return !modules.countryRepository.countryHasValidation(country) || validateCif(cif, country, false)
}

export function performCifValidation(cif: string, companyCountry: string, strict = false): boolean {
  if (isDextanoActive()) return validateCifDextanoModel(cif)
  return !cif || validateCif(cif, companyCountry, strict)
}
