import { expect, test } from 'vitest'
import { startSession } from '../../test/session'
import { saveJSONInLocalStorage } from '../core/storage'
import {
  countryHasValidation,
  downloadCountries,
  getDefaultNewExpenseCountry,
  removeFavouriteCountry,
  setFavouriteCountry,
} from './countries'
import '../session'

const spain = { code: 'ES', label: 'lang-country-ES', has_cif_validation: true, tax_identifier: 'NIF', currency: 'EUR' }
const download = async (status: number, body: object) => {
  startSession(() => ({ status, body }))
  saveJSONInLocalStorage([spain], 'countries_list')
  await downloadCountries()
}

test.each([
  ['a new list', 200, { status: 'ok', data: [{ ...spain, has_cif_validation: false }] }, false],
  ['an answer without a list', 200, { status: 'ok' }, true],
  ['a refusal', 200, { status: 'error', data: [] }, true],
  ['no service', 503, {}, true],
])('after %s the phone knows what it should of a country', async (_, status, body, validates) => {
  await download(status, body)
  expect(countryHasValidation('ES')).toBe(validates)
  expect(countryHasValidation('es')).toBe(false)
})

test('a new expense is made in the favourite country, else in that of the company at work', () => {
  startSession()
  expect(getDefaultNewExpenseCountry()).toBe('ES')
  saveJSONInLocalStorage([{ id: 12, country_id: 'GB' }], 'allCompanies')
  saveJSONInLocalStorage({ active_company: 12, companies: [{ id: 12 }] }, 'current_user')
  expect(getDefaultNewExpenseCountry()).toBe('GB')
  setFavouriteCountry('FR')
  expect(getDefaultNewExpenseCountry()).toBe('FR')
  removeFavouriteCountry()
  expect(getDefaultNewExpenseCountry()).toBe('GB')
})
