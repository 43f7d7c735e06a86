import { beforeAll, beforeEach, expect, test } from 'vitest'
import '../../alerts'
import type { Expense } from '../../core/records/expense'
import { type Modules, register } from '../../core/registry'
import { saveJSONInLocalStorage } from '../../core/storage'
import '../../masterdata'
import { registerHelpers } from '../../ui/helpers'
import { renderTemplate } from '../../ui/templates'
import '../../vistas/partials/list_of_tickets.hbs'
import { setCurrencies } from '../currency/currencies'
import '../helpers'
import type { ExpenseList } from './rows'

const texts = { 'lang-new-ticket': 'New receipt', 'lang-new-km': 'New kilometrage', 'lang-no-photo': 'No photo' }

beforeAll(() => {
  registerHelpers()
  register('companyRepository', {
    getCompanyDistanceUnit: (id: number) => (id === 12 ? 'MI' : 'KM'),
    findCompanyById: (id: number) => (id === 12 ? { currency: 'GBP' } : undefined),
    getCompanyCurrencyCode: () => 'EUR',
  } as unknown as Modules['companyRepository'])
  register('userController', {
    getPermissionsForEntityAndMethod: () => true,
  } as unknown as Modules['userController'])
  saveJSONInLocalStorage(
    Object.entries(texts).map(([key, value]) => ({ key, value })),
    'dictionary',
  )
  const currency = (code: string, symbol: string) => ({ code, symbol, name: code })
  setCurrencies({ codes: { EUR: currency('EUR', '€'), GBP: currency('GBP', '£') }, lastUpdate: '2024-01-01' })
})

beforeEach(() => {
  saveJSONInLocalStorage({ companies: [{ id: 1, license: { features: [{ id: 23 }] } }] }, 'current_user')
})

const expense = (more: Partial<Expense> = {}): Expense => ({
  _id: 'e1',
  user_id: 1,
  company_id: 1,
  type_id: 0,
  status_id: 1,
  category_id: 4,
  amount: 12.5,
  remote_path: 'receipt.jpg',
  ...more,
})

function draw(expenses: Expense[], more: Partial<ExpenseList> = {}) {
  const element = document.createElement('div')
  const categories = [{ id: 4, name: 'Transport', icon: 'icon-"transport"' }]
  element.innerHTML = renderTemplate('list_of_tickets', { tickets: { '2024-03-05': expenses }, categories, ...more })
  const text = (selector: string) => element.querySelector(selector)?.textContent?.replace(/\s+/g, ' ').trim()
  return { element, text, amounts: () => [text('.amount'), text('.expense-small-amount')] }
}

test('nothing that people or servers write becomes markup', () => {
  const { element, text } = draw([expense({ name: '<b>Bar</b>', comments: '<i>x</i>', _id: '"><u>' })])
  expect(text('.row-title')).toBe('<b>Bar</b>')
  expect(element.querySelector('b, i, u')).toBeNull()
  expect(element.querySelector<HTMLElement>('.ticket-datos')?.dataset.id).toBe('"><u>')
})

test('an expense with nothing where a list of alerts could be is shown like any other', () => {
  expect(draw([expense({ name: 'Bar', alerts: null })]).text('.row-title')).toBe('Bar')
})

test('a foreign expense shows what it costs the company over what was paid', () => {
  const inPounds = expense({ amount: 23.4, currency: 'GBP', rate: '0.855', rate_amount: '20.01' })
  expect(draw([inPounds], { showMultiCurrency: true }).amounts()).toEqual(['23,40 €', '20,01 £'])
  expect(draw([inPounds]).amounts()).toEqual(['20,01 £', undefined])
  expect(draw([expense({ rate: null, rate_amount: null })], { showMultiCurrency: true }).amounts()).toEqual([
    '12,50 €',
    undefined,
  ])
})

test('money without cents stands over that with cents which was paid', () => {
  const entities = { 0: { id: 0, fields: { amount: { decimals: 0 } } } }
  const inPounds = expense({ amount: 1200, currency: 'GBP', rate: '0.01', rate_amount: '12.5' })
  expect(draw([inPounds], { showMultiCurrency: true, entities }).amounts()).toEqual(['1200 €', '12,50 £'])
})

test.each([2, '2'])('mileage (%j) shows its money over its distance, in the decimals of the company', (type) => {
  const mileage = expense({ type_id: type as number, category_id: 0, name: '', distance: 51, remote_path: null })
  const entities = { 2: { id: 2, fields: { amount: { decimals: 3 }, distance: { decimals: 0 } } } }
  const { text, amounts, element } = draw([mileage], { entities })
  expect(amounts()).toEqual(['12,500 €', '51 km'])
  expect(text('.row-title')).toBe('New kilometrage')
  expect(element.querySelector<HTMLElement>('.ticket-datos')?.dataset.ruta).toBe('kilometres')
  expect(element.querySelector('.icon-kilometros')).not.toBeNull()
  expect(element.querySelector('.icon-camera-none')).toBeNull()
})

test('what was made for another company counts as it does there', () => {
  const drive = expense({ company_id: 12, type_id: 2, distance: 25 })
  expect(draw([drive]).amounts()).toEqual(['12,50 £', '25,00 mi'])
})

test('marks say what there is to know, the most severe alert gives the colour', () => {
  const alert = (level_id: number, color: string, more = {}) => ({
    level_id,
    active: true,
    alert_level: { id: level_id, color },
    ...more,
  })
  const alerts = [alert(3, 'rgb(1, 2, 3)'), alert(1, 'red'), alert(9, 'blue', { deleted_at: '2024-01-01' })]
  const { element, text } = draw([
    expense({
      alerts: alerts as Expense['alerts'],
      remote_path: null,
      report_id: '7',
      locked_for_edit: true,
      payable: false,
    }),
  ])
  expect(text('.alert-badge-small')).toMatch(/^2/)
  expect(element.querySelector<HTMLElement>('.alert-badge-small')?.style.getPropertyValue('--level')).toBe(
    'rgb(1, 2, 3)',
  )
  const icons = [...element.querySelectorAll('.expense-marks > [class^="icon-"]')].map(({ classList }) => classList[0])
  expect(icons).toEqual(['icon-camera-none', 'icon-pack', 'icon-locked', 'icon-no-payable'])
  expect(element.querySelector('.icon-camera-none')?.getAttribute('title')).toBe('No photo')
  expect(element.querySelector('.delete-ticket')).toBeNull()
})
