import { beforeEach, expect, test, vi } from 'vitest'
import { drawPage, loadTemplates } from '../../test/page'
import { startSession } from '../../test/session'
import type { Category } from '../core/records/category'
import type { TaxLine } from '../core/records/tax_model'
import { modules } from '../core/registry'
import { expenseModel } from '../core/state_models'
import { saveJSONInLocalStorage } from '../core/storage'
import { initialize } from '../navigation/events'
import { currentPage, part } from '../ui/page'
import { renderTemplate } from '../ui/templates'
import '../session'
import '../masterdata'
import '../fields'
import '../expenses'
import './index'
import './shared'
import { updateTaxesOfDate, updateTicketTaxModel } from './taxes_section'

await loadTemplates()
initialize()

const taxModel = (id: number, rates: [rate: number, valid_to?: string][]) => ({
  id,
  name: `Model ${id}`,
  tax_country_id: 'es',
  taxes: rates.map(([rate, valid_to = null], index) => ({ id: id * 10 + index, rate, valid_from: null, valid_to })),
})

beforeEach(() => {
  drawPage()
  startSession()
  expenseModel.resetData()
  saveJSONInLocalStorage([taxModel(1, [[21]]), taxModel(2, [[21], [10], [5, '2024-09-30']])], 'taxesModel')
  vi.spyOn(modules.categoryRepository, 'getCategoryById').mockResolvedValue({ id: 3 } as Category)
})

function drawForm(tax_model_id: number, amount: number, taxes: TaxLine[] = [], date = '2026-03-01'): void {
  const drawn = modules.taxes.taxesOfForm({ _id: 'stored', tax_model_id, amount, taxes, date })
  currentPage().innerHTML = `<form data-form="ticket_data"><input name="type_id" value="0">
    <input name="category_id" value="3"><input name="date" value="${date}"><input name="amount" class="calculate-tax-base" value="${amount}">
    <input name="rate_amount" class="calculate-tax-base" value="999">${renderTemplate('taxes_block', { type_id: 0, ...drawn })}</form>`
}

const input = (name: string) => currentPage().querySelector<HTMLInputElement>(`input[name="${name}"]`)!
const bases = () =>
  Object.fromEntries([...currentPage().querySelectorAll<HTMLInputElement>('[data-tax-b]')].map((b) => [b.id, b.value]))

/** What is typed counts at once: the tap that leaves the field may save the form. */
function enter(element: HTMLInputElement, value: string): void {
  element.value = value
  element.dispatchEvent(new FocusEvent('focusout', { bubbles: true }))
}
const enterBase = (id: string, value: string) => enter(currentPage().querySelector<HTMLInputElement>(`#${id}`)!, value)

test('a single base follows the amount in the company’s currency until the user writes one', async () => {
  drawForm(1, 121)
  expect(bases()).toEqual({ tax_21: '100.00' })
  enter(input('amount'), '242')
  enter(input('rate_amount'), '500')
  expect([bases(), expenseModel.getData('taxes')]).toMatchObject([{ tax_21: '200.00' }, [{ p: 21, b: '200.00' }]])
  await updateTaxesOfDate()
  enter(input('amount'), '363')
  expect(bases()).toEqual({ tax_21: '300.00' })
  enterBase('tax_21', '150')
  enter(input('amount'), '121')
  expect(bases()).toEqual({ tax_21: '150' })
})

test('typed bases come back with their tax model', async () => {
  drawForm(2, 176)
  enterBase('tax_21', '100')
  enterBase('tax_10', '50')
  await updateTicketTaxModel('1')
  expect(bases()).toEqual({ tax_21: '100.00' })
  await updateTicketTaxModel('2')
  expect(bases()).toEqual({ tax_21: '100.00', tax_10: '50.00' })
})

test('a line that the model has lost stays when the date changes, and goes when the user chooses a model', async () => {
  drawForm(2, 100, [{ p: 10.5, b: 90.5 }], '2024-09-01')
  expect(bases()).toEqual({ tax_21: '0.00', tax_10_5: '90.50', tax_10: '0.00', tax_5: '0.00' })
  input('date').value = '2024-10-01'
  await updateTaxesOfDate()
  expect(bases()).toEqual({ tax_21: '0.00', tax_10_5: '90.50', tax_10: '0.00' })
  await updateTicketTaxModel('2')
  expect(bases()).toEqual({ tax_21: '0.00', tax_10: '0.00' })
})

test('a change that fails leaves the taxes as they are, and says so', async () => {
  drawForm(2, 100, [{ p: 10, b: 50 }])
  vi.mocked(modules.categoryRepository.getCategoryById).mockRejectedValue(new Error('unreadable'))
  await updateTicketTaxModel('1')
  expect(bases()).toMatchObject({ tax_10: '50.00' })
  expect([
    input('amount').form!.querySelector('[name="tax_model"]')?.textContent,
    part('.mensaje').childElementCount,
  ]).toEqual(['Model 2 (es)', 1])
})
