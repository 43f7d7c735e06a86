import { beforeAll, beforeEach, expect, test } from 'vitest'
import type { Allowance } from '../core/records/allowance'
import type { Expense } from '../core/records/expense'
import { type Modules, register } from '../core/registry'
import { expenseModel } from '../core/state_models'
import { saveJSONInLocalStorage } from '../core/storage'
import { getTicketAmount, getTicketAmountSmall } from './currency/amounts'
import { getCurrencySymbolOrCode, setCurrencies } from './currency/currencies'
import { getTicketParam } from './form_values'
import { getNewTypeText, getNoItemsLabel, lacksPhoto } from './labels'
import { getStatusText } from './statuses'

let unit = 'KM'
const inMiles = 12

beforeAll(() => {
  const getCompanyDistanceUnit = (id: number) => (id === inMiles ? 'MI' : unit)
  register('companyRepository', { getCompanyDistanceUnit } as unknown as Modules['companyRepository'])
  const codes = { USD: { code: 'USD', symbol: '$', name: 'Dollar' }, XTS: { code: 'XTS', symbol: '', name: 'None' } }
  setCurrencies({ codes, lastUpdate: '2024-03-05 00:00:00' })
  const texts = {
    'lang-new-km': 'New kilometrage',
    'lang-new-mi': 'New mileage',
    'lang-external': 'From <outside>',
    'lang-status': 'Status',
  }
  saveJSONInLocalStorage(
    Object.entries(texts).map(([key, value]) => ({ key, value })),
    'dictionary',
  )
})

beforeEach(() => {
  unit = 'KM'
})

/** Stands where a template leaves out an argument. */
const callRecord = {}
const plain = (markup: object) => String(markup).replace(/<[^>]*>/g, '')

test.each([
  [[1234.5, 'auto', 1, callRecord], '1234,50 €'],
  [[12.345, 2, 1, 'USD'], '12,345 $'],
  [[7, 0, callRecord], '7 €'],
  [[null, callRecord], '0,00'],
  [[7, 2, 1, 'XTS'], '7,00 XTS'],
  [[7, 2, 1, '<b>'], '7,00 &lt;b&gt;'],
  [[7, 2, 1, 'JPY'], '7 JPY'],
  [[7, 2, 1, 'HUF'], '7,00 HUF'],
  [['1250,50', 'auto', 1, 'JPY'], '1250,50 JPY'],
  [['1250,00', 'auto', 1, 'JPY'], '1250 JPY'],
  [[7, 'auto', 1, 'KWD'], '7,000 KWD'],
  [[7, 1, 2, callRecord], '7,0 km'],
  [[7, 1, 2, inMiles, callRecord], '7,0 mi'],
] as [Parameters<typeof getTicketAmount>, string][])('%j reads %s', (args, text) => {
  expect(plain(getTicketAmount(...args))).toBe(text)
})

test('distances follow the company', () => {
  unit = 'MI'
  expect(getTicketAmountSmall(12, 2, 2, callRecord)).toBe('12,00 mi')
  expect(getTicketAmountSmall(0.1 + 0.2, 2, 2, callRecord)).toBe('0,30 mi')
  expect(getNoItemsLabel(2)).toBe('lang-no-mileage')
  expect(getNewTypeText(2, 0)).toBe('New mileage')
  unit = 'KM'
  expect(getNoItemsLabel(2)).toBe('lang-no-km')
  expect(getNewTypeText(2, 0)).toBe('New kilometrage')
})

test('an older list of currencies does not replace a newer one', () => {
  setCurrencies({ codes: {}, lastUpdate: '2030-01-01 00:00:00' })
  setCurrencies({ codes: { USD: { code: 'USD', symbol: 'old', name: '' } }, lastUpdate: '2020-01-01 00:00:00' })
  expect(getCurrencySymbolOrCode('USD')).toBe('$')
})

test('a confirmed expense from the mail robot says so, without letting its text become markup', () => {
  expect(String(getStatusText(1, 'tickets', 'SOURCE_MAIL_ROBOT'))).toContain('From &lt;outside&gt;')
  expect(plain(getStatusText(4, 'tickets') as object)).toBe('')
})

test('a status that nobody knows has no text', () => {
  expect(plain(getStatusText(99, 'reports') as object)).toBe('')
})

test('only some expenses need a photo', () => {
  const allowances = [{ id: 3, photo: true }] as Allowance[]
  const lacks = (expense: Partial<Expense>) => lacksPhoto(expense as Expense, allowances)
  expect(lacks({ type_id: 0 })).toBe(true)
  expect(lacks({ type_id: 0, remote_path: 'a.jpg' })).toBe(false)
  expect(lacks({ type_id: 0, local_path: 'not_sent_yet.jpg' })).toBe(false)
  expect(lacks({ type_id: 2 })).toBe(false)
  expect(lacks({ type_id: 4, category_id: 3 })).toBe(true)
  expect(lacks({ type_id: 4, category_id: 9 })).toBe(false)
})

test('a field that the user has emptied stays empty', () => {
  expenseModel.setData({ business_name: '' })
  expect(getTicketParam('business_name', 'Stored')).toBe('')
  expect(getTicketParam('cif', 'B1')).toBe('B1')
})
