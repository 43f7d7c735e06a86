/*
 * Reads two compact tables into country records once, when the module loads, and hands out copies
 * in the order of their Spanish names. The table that a country stands in decides its
 * has_cif_validation.
 */
import type { Country } from '../../src/core/records/country.ts'

/** Code, currency and the name of the tax id, by whether the service can check such an id. */
const checked = `
  AT EUR UID|BE EUR TVA|BG BGN ДДС|CY EUR ΦΠΑ|CZ CZK DIČ|DE EUR USt-IdNr.|DK DKK Momsnummer|EE EUR KMKR|ES EUR NIF
  FI EUR ALV|FR EUR TVA|GB GBP VAT|GR EUR ΑΦΜ|HR EUR OIB|HU HUF ANUM|IE EUR VAT|IT EUR Partita IVA|LT EUR PVM|LU EUR TVA
  LV EUR PVN|MT EUR VAT|MX MXN RFC|NL EUR Btw-nummer|PL PLN NIP|PT EUR NIF|RO RON CIF|SE SEK Momsnummer
  SI EUR ID za DDV|SK EUR IČ DPH`
const unchecked = `
  AD EUR NRT|AE AED|AR ARS CUIT|AU AUD ABN|BO BOB NIT|BR BRL CNPJ|CA CAD|CH CHF UID|CL CLP RUT|CN CNY|CO COP NIT
  CR CRC|CU CUP|DO DOP RNC|DZ DZD|EC USD RUC|EG EGP|GT GTQ NIT|HN HNL RTN|ID IDR|IL ILS|IN INR GSTIN|IS ISK|JP JPY
  KR KRW|LI CHF|MA MAD ICE|MC EUR TVA|MY MYR|NI NIO RUC|NO NOK MVA|NZ NZD|PA PAB RUC|PE PEN RUC|PH PHP|PY PYG RUC
  RS RSD PIB|SA SAR|SG SGD|SM EUR|SV USD NIT|TH THB|TN TND|TR TRY|UA UAH|US USD|UY UYU RUT|VE VES RIF|ZA ZAR`

const names = new Intl.DisplayNames('es', { type: 'region' })

function read(table: string, has_cif_validation: boolean): Country[] {
  return table
    .trim()
    .split(/\||\n/)
    .map((line) => {
      // What follows the currency is the name, spaces included: "IT EUR Partita IVA" keeps
      // "Partita IVA", while "AE AED" has none and gets null.
      const [code = '', currency = '', ...name] = line.trim().split(' ')
      const tax_identifier = name.join(' ') || null
      return { code, currency, tax_identifier, has_cif_validation, label: `lang-country-${code}` }
    })
}

/**
 * The Spanish name serves the sorting alone and is dropped afterwards.
 */
const inOrder = [...read(checked, true), ...read(unchecked, false)]
  .map((country) => ({ country, name: names.of(country.code) ?? '' }))
  .sort((a, b) => a.name.localeCompare(b.name, 'es'))
  .map(({ country }) => country)

/**
 * The fields are plain values, so a shallow copy is enough to keep a caller's changes out of the
 * shared list.
 */
export const countries = (): Country[] => inOrder.map((country) => ({ ...country }))
