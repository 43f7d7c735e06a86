import { expect, test } from 'vitest'
import { findMistake } from './sign_up_form'

const mistake = (password: string, repeated = password, hasCompanyType = true) =>
  findMistake({ email: 'ana@example.com', password, password2: repeated }, hasCompanyType)

test.each([
  ['Secret-1', undefined],
  ['Secreto1', 'lang-password-needs-symbol'],
  ['Secreto~1', 'lang-password-needs-symbol'],
  ['Secreto`1', 'lang-password-needs-symbol'],
  ['Sec\\eto1', undefined],
  ['secret-1', 'lang-password-needs-capital'],
  ['Ñsecret-1', 'lang-password-needs-capital'],
  ['s-1', 'lang-password-needs-capital'],
  ['SECRET-1', 'lang-password-needs-lowercase'],
  ['Secret-x', 'lang-password-needs-number'],
  ['Secre-1', 'lang-short-password'],
  ['', 'lang-all-fields-mandatory'],
])('the password "%s" gives %s', (password, expected) => {
  expect(mistake(password)).toBe(expected)
})

test('an empty repetition is a missing field, another one a mismatch', () => {
  expect(mistake('Secret-1', '')).toBe('lang-all-fields-mandatory')
  expect(mistake('Secret-1', 'secret-1')).toBe('lang-password-matching-error')
})

test('the company type comes last', () => {
  expect(mistake('Secret-1', 'Secret-1', false)).toBe('lang-no-company-type')
  expect(mistake('Secret', 'Secret', false)).toBe('lang-password-needs-number')
})
