import { logError } from '../core/logging'
import type { TaxModel } from '../core/records/tax_model'
import { modules } from '../core/registry'
import { expenseModel } from '../core/state_models'
import { expenseForm } from '../navigation/expense_form'
import { say } from '../navigation/feedback'
import { feedbackModal } from '../navigation/modals'
import { getLocalizedString } from '../ui/localization'
import { currentPage } from '../ui/page'
import { loadPartialTemplate } from '../ui/templates'
import { baseOf, toCents } from '../ui/values/taxes'
import { areBasesKnown, getTaxesArrayConfig, updateTaxesCache } from './tax_lines'
import { findTaxModelById, getCurrentCompanyTaxModels, getTaxesConfigByCategory, getTaxModelName } from './tax_models'

/** Only receipts and invoices have taxes. */
function formWithTaxes(): HTMLElement | undefined {
  const form = expenseForm()
  return form && ['0', '1'].includes(inputValue(form, 'type_id')) ? form : undefined
}

const inputValue = (form: HTMLElement, name: string) =>
  form.querySelector<HTMLInputElement>(`input[name="${name}"]`)?.value ?? ''

const linesInForm = () => expenseModel.getData('taxes') ?? []

const modelName = (form: HTMLElement) => form.querySelector<HTMLElement>('span[name="tax_model"]')

/** Draws the lines anew for a tax model and the form's category and date. `isChosen`: lines of older models go. */
async function showTaxes(form: HTMLElement, model: TaxModel, isChosen: boolean): Promise<void> {
  try {
    const category = await modules.categoryRepository.getCategoryById(inputValue(form, 'category_id'))
    if (formWithTaxes() !== form) return
    const previous = linesInForm()
    if (isChosen) {
      // From now on the bases are the user's.
      updateTaxesCache(previous)
      expenseModel.setData(model, 'taxModel')
      const name = modelName(form)!
      name.textContent = getTaxModelName(model)
      name.dataset.code = String(model.id)
    }
    const kept = isChosen ? [] : previous.filter(({ isOutdated }) => isOutdated)
    const rates = getTaxesConfigByCategory(model, category, inputValue(form, 'date'))
    const taxes = getTaxesArrayConfig(rates, inputValue(form, 'amount'), previous, kept)
    const container = form.querySelector<HTMLElement>('.taxes-container')!
    loadPartialTemplate('taxes', container, { taxes, currency: container.dataset.currency })
  } catch {
    say('problem', getLocalizedString('lang-taxes-model-change-invalid'))
  }
}

export async function updateTicketTaxModel(taxModelId?: number | string): Promise<void> {
  const form = formWithTaxes()
  if (!form) return
  if (taxModelId) {
    await showTaxes(form, findTaxModelById(taxModelId), true)
    return
  }
  const message = getLocalizedString('lang-taxes-model-change-invalid')
  say('problem', message)
  logError(new Error(message), 'UPDATING_TAX_MODEL_AND_CURRENCY_ERROR')
}

/** Draws the lines anew for another date, on which a tax model can have other rates. */
export async function updateTaxesOfDate(): Promise<void> {
  const form = formWithTaxes()
  const model = form && Number(modelName(form)?.dataset.code)
  if (form && model) await showTaxes(form, findTaxModelById(model), false)
}

function keepBase(place: number, b: string | number, isComputed = false): void {
  const lines = linesInForm().map((line, index) => (index === place ? { ...line, b, isComputed } : line))
  expenseModel.setData(lines, 'taxes')
}

/** Empties a field with a 0 in it when it gets the focus, so that nobody has to delete that first. */
export function emptyZero(element: HTMLElement): void {
  const input = element as HTMLInputElement
  if (Number(input.value) === 0) input.value = ''
}

/** A base that the user has typed comes back with its rate, and no longer follows the amount. */
export function keepTaxBase(input: HTMLElement): void {
  const place = [...currentPage().querySelectorAll('[data-tax-b]')].indexOf(input)
  const typed = Number.parseFloat((input as HTMLInputElement).value) || 0
  const line = linesInForm()[place]
  if (!line || toCents(Number(line.b)) === typed) return
  keepBase(place, typed)
  updateTaxesCache([{ p: line.p, b: typed }])
}

/** The base of a single line follows the amount in the company's currency, which is what the taxes have to add up to. */
export function calculateTaxBase(): void {
  const form = formWithTaxes()
  const [line, ...others] = linesInForm()
  const base = form?.querySelector<HTMLInputElement>('[data-tax-b]')
  if (!form || !base || !line || others.length > 0 || areBasesKnown()) return
  base.value = baseOf(inputValue(form, 'amount'), line.p)
  keepBase(0, base.value, true)
}

export function toggleTaxesModal(button: HTMLElement): void {
  const opens = button.ariaExpanded !== 'true'
  expenseModel.setData(opens, 'taxesVisible')
  button.ariaExpanded = String(opens)
  const chevron = button.querySelector('.tax-chevron')
  chevron?.classList.toggle('icon-arrow-up', opens)
  chevron?.classList.toggle('icon-arrow-down', !opens)
  currentPage().querySelector('.taxes-main-container')?.classList.toggle('display-n', !opens)
}

/** A category may allow some of the company's models only. */
export function selectCurrentTaxModel({ dataset }: HTMLElement): unknown {
  const allowed = dataset.taxModelIds?.split(',').filter(Boolean) ?? []
  const taxes = getCurrentCompanyTaxModels().filter(({ id }) => allowed.length === 0 || allowed.includes(String(id)))
  const form = formWithTaxes()
  if (taxes.length === 0 || !form) return undefined
  return feedbackModal('show', 'select_taxes_model_list', 'center', {
    taxes,
    current: Number(modelName(form)?.dataset.code),
  })
}

export async function chooseCurrentTaxModel({ dataset }: HTMLElement): Promise<void> {
  void feedbackModal('hide')
  await updateTicketTaxModel(dataset.code)
}
