import { beforeAll, expect, onTestFinished, test } from 'vitest'
import { type Api, serveApi, until } from '../../../test/api'
import { drawPage, loadTemplates } from '../../../test/page'
import { ocr } from '../../core/receipt_reading'
import type { Expense } from '../../core/records/expense'
import type { Report } from '../../core/records/report'
import { type Modules, register } from '../../core/registry'
import { expenseModel } from '../../core/state_models'
import { saveJSONInLocalStorage } from '../../core/storage'
import { initialize } from '../../navigation/events'
import { readForm } from '../../navigation/forms'
import { currentPage } from '../../ui/page'
import { renderTemplate } from '../../ui/templates'
import '../../fields/shared'
import '..'
import { setCurrencies } from './currencies'
import { chooseCurrencyFromPopularsEventHandler, selectCurrencyFromPopularsEventHandler } from './currency_choice'
import { showFirstCurrency } from './first_currency'
import '../shared'
import { onDateChangeHandler, restoreRateFromSource, updateTicketCurrency } from './ticket_currency'

const ratesOf: Record<string, number> = { USD: 1.25, GBP: 0.8 }
const answer: Api = ({ path }) => {
  const [code = ''] = path.match(/[A-Z]{3}/) ?? []
  return { body: { rates: { [code]: ratesOf[code] }, date: '2024-03-05 17:00:00', source: 'bank' } }
}
const nobody: Api = () => ({ status: 503 })

let companyCode = 'EUR'

beforeAll(async () => {
  initialize()
  await loadTemplates()
  register('companyRepository', {
    getCompanyCurrencyCode: () => companyCode,
    getCompanyCountryCode: () => 'ES',
  } as unknown as Modules['companyRepository'])
  const codes = Object.fromEntries(['EUR', 'GBP', 'USD'].map((code) => [code, { code, symbol: code, name: code }]))
  setCurrencies({ codes, lastUpdate: '2024-03-05 00:00:00' })
})

const inEuros = { amount: 100 } as Expense
const inDollars = {
  _id: 'e1',
  currency: 'USD',
  rate: '2',
  rate_amount: '100',
  amount: 50,
  rate_source: 'bank',
} as Expense

const permissions = [{ role_id: 0, show: true, edit: true }]
const entity = { fields: { rate: { permissions }, amount: { permissions, decimals: 2 } } }

/** The part of a form that holds its amount. */
function draw(ticket: Expense, company_currency = 'EUR') {
  drawPage()
  expenseModel.resetData()
  const ticket_currency = ticket.currency ?? company_currency
  const typed = ticket_currency === company_currency ? 'amount' : 'rate_amount'
  currentPage().innerHTML = `
    <form data-form="ticket_data">
      <input name="date" value="2024-03-05">
      <label id="expense_amount_label"></label>
      <input data-line="first" name="${typed}" value="${ticket[typed]}" data-state="expenseModel"
        ${ticket.locked_for_edit ? 'disabled' : ''}>
      <span name="currency"></span>
      ${renderTemplate('rates', { ...ticket, company_currency, ticket_currency, entity })}
    </form>`
  const input = (name: string) => currentPage().querySelector<HTMLInputElement>(`input[name="${name}"]`)!
  const names = ['currency', 'rate_amount', 'rate', 'amount', 'rate_source']
  // What is typed counts at once: the tap that leaves the field may save the form.
  const type = (name: string, value: string) => {
    input(name).value = value
    input(name).dispatchEvent(new Event('change', { bubbles: true }))
  }
  return { input, type, saved: () => names.map((name) => input(name).value).join(' ') }
}

test('an amount is converted at the rate of its day, and back in the company currency it counts as typed', async () => {
  const requests = serveApi(answer)
  const { input, type, saved } = draw(inEuros)
  await updateTicketCurrency('USD')
  expect(saved()).toBe('USD 100 1.25 80.00 bank')
  expect(requests[0]!.path).toContain('/close/USD/2024-03-05?to=EUR')
  expect(expenseModel.getData()).toMatchObject({ currency: 'USD', rate: '1.25', rate_amount: '100' })

  type('rate_amount', '10')
  expect(input('amount').value).toBe('8.00')
  input('date').value = '2024-02-01'
  await onDateChangeHandler()
  expect(requests.findLast(({ path }) => path.includes('/rate/'))?.path).toContain('/close/USD/2024-02-01')

  type('rate', '3')
  expect(saved()).toBe('USD 10 3 3.33 user_interaction')
  input('date').value = '2024-01-01'
  await onDateChangeHandler()
  expect(saved()).toBe('USD 10 3 3.33 user_interaction')
  type('rate', '')
  await onDateChangeHandler()
  expect(saved()).toBe('USD 10 1.25 8.00 bank')

  await updateTicketCurrency('EUR')
  expect(saved()).toBe('EUR   10 ')
  expect(expenseModel.getData()).toMatchObject({ currency: 'EUR', rate: null, rate_amount: null })
})

test.each<[string, Api]>([
  ['the service is down', nobody],
  ['the service knows none', () => ({ body: { rates: { USD: null } } })],
])('without a rate the new currency waits for one that the user types: %s', async (_, api) => {
  serveApi(api)
  const { type, saved } = draw(inEuros)
  await updateTicketCurrency('USD')
  expect(saved()).toBe('USD 100 0 0.00 ')
  expect(document.querySelector('.mensaje .toast')).not.toBeNull()
  expect(expenseModel.getData('rate_amount')).toBe('100')
  type('rate', '1.25')
  expect(saved()).toBe('USD 100 1.25 80.00 user_interaction')
})

test('the rate of another day stays without its source when there is none to be had', async () => {
  serveApi(nobody)
  const { input, saved } = draw(inDollars)
  input('date').value = '2024-02-01'
  await onDateChangeHandler()
  expect(saved()).toBe('USD 100 2 50.00 ')
  expect(expenseModel.getData('rate_source')).toBe('')
})

test('a company in pounds has its euros converted at the rate of their day as well', async () => {
  const requests = serveApi(() => ({ body: { rates: { EUR: 1.25 }, date: '', source: 'bank' } }))
  companyCode = 'GBP'
  onTestFinished(() => {
    companyCode = 'EUR'
  })
  const { input, saved } = draw({ ...inDollars, currency: 'EUR' }, 'GBP')
  input('date').value = '2024-02-01'
  await onDateChangeHandler()
  expect(requests.findLast(({ path }) => path.includes('/rate/'))?.path).toContain('/close/EUR/2024-02-01?to=GBP')
  expect(saved()).toBe('EUR 100 1.25 80.00 bank')
})

test('an amount without a rate has to be given in the company’s currency, which tells the rate', () => {
  const { type, saved } = draw(inDollars)
  type('rate', '')
  type('rate_amount', '500')
  expect(saved()).toBe('USD 500 0  user_interaction')
  expect(readForm(currentPage()).problem).toBe('lang-fill-mandatory-fields')
  type('amount', '400')
  expect(saved()).toBe('USD 500 1.25 400.00 user_interaction')
})

test('what a bank has given back for a refund is a refund, whatever sign its user types', () => {
  const { type, saved } = draw({ ...inDollars, rate_amount: '-100', amount: -50 })
  type('amount', '80')
  expect(saved()).toBe('USD -100 1.25 -80.00 user_interaction')
})

test('the last choice counts, whatever order the answers come in', async () => {
  const { saved } = draw(inEuros)
  serveApi(async (request) => {
    if (request.path.includes('USD')) await until(() => saved().startsWith('GBP'))
    return answer(request)
  })
  await Promise.all([updateTicketCurrency('USD'), updateTicketCurrency('GBP')])
  expect(saved()).toBe('GBP 100 0.8 125.00 bank')
})

test.each<[string, Api, Partial<Expense>, string]>([
  ['gets a corrected rate', answer, {}, 'USD 100 1.25 80.00 bank'],
  ['keeps its rate when there is none to be had', nobody, {}, 'USD 100 2 50.00 bank'],
  ['keeps its amounts when it has none and there is none to be had', nobody, { rate: '' }, 'USD 100  50.00 bank'],
  ['keeps a rate of the user', answer, { rate_source: 'user_interaction' }, 'USD 100 2 50.00 user_interaction'],
  ['keeps its rate once it is locked', answer, { locked_for_edit: true }, 'USD 100 2 50.00 bank'],
  ['keeps what a company card was charged', answer, { source: 'SOURCE_ZEL_CARD' }, 'USD 100 2 50.00 bank'],
  ['keeps an amount that has no other beside it', answer, { rate_amount: '' }, 'USD  2 50.00 bank'],
  [
    'of the mail robot is converted from its only figure',
    answer,
    { rate_amount: '', source: 'SOURCE_MAIL_ROBOT' },
    'USD 50.00 1.25 40.00 bank',
  ],
])('a stored expense %s', async (_, api, more, expected) => {
  serveApi(api)
  const ticket = { ...inDollars, ...more }
  const { saved } = draw(ticket)
  expenseModel.setData(ticket, 'current_expense_from_json')
  await showFirstCurrency({ ticket, company_currency: 'EUR' })
  expect(saved()).toBe(expected)
  expect(document.querySelector('.mensaje .toast')).toBeNull()
})

test('a new expense begins in the favourite currency, and comes back in the one that was chosen', async () => {
  serveApi(answer)
  saveJSONInLocalStorage('GBP', 'favourite_currency')
  const { saved } = draw(inEuros)
  await showFirstCurrency({ ticket: inEuros })
  expect(saved()).toBe('GBP 100 0.8 125.00 bank')
  await updateTicketCurrency('EUR')
  await showFirstCurrency({ ticket: inEuros })
  expect(saved()).toBe('EUR   100 ')
})

test('a receipt from abroad brings its currency once: the choice of its user stays', async () => {
  serveApi(answer)
  const { saved } = draw(inEuros)
  ocr.setData({ extracted_data: { currency: 'USD', country_code: 'US' } })
  await showFirstCurrency({ ticket: inEuros })
  expect(saved()).toBe('USD 100 1.25 80.00 bank')
  await updateTicketCurrency('EUR')
  await showFirstCurrency({ ticket: inEuros })
  expect(saved()).toBe('EUR   100 ')

  // Somebody has typed what their bank takes, and then photographs the receipt.
  const typed = draw({ ...inDollars, _id: '', rate: '2', rate_source: 'user_interaction' })
  await showFirstCurrency({ ticket: { ...inDollars, _id: '' } })
  expect(typed.saved()).toBe('USD 100 2 50.00 user_interaction')
  ocr.resetData()
})

test('currencies are offered in the language of the user', async () => {
  document.documentElement.lang = 'fr'
  const another = document.createElement('button')
  another.dataset.code = 'another'
  draw(inEuros)
  const offered = () => document.querySelector('.mensaje .selector-options')?.textContent ?? ''
  selectCurrencyFromPopularsEventHandler()
  await expect.poll(offered).toMatch('dollar des États-Unis')
  await chooseCurrencyFromPopularsEventHandler(another)
  await expect.poll(offered).toMatch(/^\s*EUR\s+euro/)
})

test('whether an amount is high is judged anew with each rate', async () => {
  serveApi(answer)
  const license = { features: [{ id: 4 }] }
  saveJSONInLocalStorage({ active_company: 11, companies: [{ id: 11, license }] }, 'current_user')
  const { input } = draw(inEuros)
  input('amount').dataset.maxWarning = '100'
  await updateTicketCurrency('GBP')
  expect(input('amount').className).toContain('empty')
  await updateTicketCurrency('USD')
  expect(input('amount').className).not.toContain('empty')
})

test('a travel has its own rate, until its report is taken away', async () => {
  const requests = serveApi(answer)
  const settings = { settings: { app: { rates_alternative_source: 'travel' } } }
  saveJSONInLocalStorage({ traveler: { id: 7 }, settings }, 'current_user')
  const line = { type_id: 9, currency: 'USD', rate: 4, traveler_ids: [7] }
  const lines = [{ ...line, type_id: 11 }, { ...line, traveler_ids: [8] }, { ...line, currency: 'GBP' }, line]
  const { saved } = draw(inEuros)
  expenseModel.setData({ travel: { lines } } as unknown as Report, 'selected_report')
  await updateTicketCurrency('USD')
  expect(saved()).toBe('USD 100 4 25.00 internal')
  expect(requests).toEqual([])

  expenseModel.setData(null, 'selected_report')
  await restoreRateFromSource()
  expect(saved()).toBe('USD 100 1.25 80.00 bank')
})
