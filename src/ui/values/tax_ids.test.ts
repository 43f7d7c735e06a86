import { expect, test } from 'vitest'
import { cleanCountryCodeFromCif, normalizeCif, normalizeCifForComparison, validateCif } from './tax_ids'

test.each<[country: string, right: string[], wrong: string[]]>([
  ['ES', ['B46718235', 'ESB46718235', '12345678Z', 'FR123456782', 'PT501442600'], ['B46718236', 'B4671823', 'MX123']],
  ['FR', ['123456782', 'FRAB123456782', '73282932000074'], ['123456789', 'FR40123456782', '12345678']],
  ['MX', ['ABC800101XY1', 'XEXA800101XY1'], ['ABC800230XY1', 'XEXA800431XY1', 'ABC800101XYB', 'XBXA800101XY1']],
])('tax ids of %s', (country, right, wrong) => {
  expect(right.filter((cif) => !validateCif(cif, country, false))).toEqual([])
  expect(wrong.filter((cif) => validateCif(cif, country, false))).toEqual([])
})

test('a company has a tax id of its own country', () => {
  expect(['B46718235', 'ESB46718235', 'PT501442600'].map((cif) => validateCif(cif, 'ES', true))).toEqual([
    true,
    true,
    false,
  ])
})

test('one tax id is written in many ways', () => {
  expect(normalizeCif('b-12-34 5')).toBe('B12-345')
  expect(['ESB12345678', 'es-b12345678', 'ES B12345678', 'b12345678', ''].map(normalizeCifForComparison)).toEqual([
    'B12345678',
    'B12345678',
    'B12345678',
    'B12345678',
    '',
  ])
  expect(cleanCountryCodeFromCif(' ES-B12.345.678 ', 'ES')).toBe('B12345678')
})
