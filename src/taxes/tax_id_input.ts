import { globalConfig } from '../core/config/global'
import { getCurrentUserActiveCompany } from '../core/current_user'
import { controller, modules } from '../core/registry'
import { isDextanoActive } from '../core/requests/extraction_service'
import { expenseModel, keepInState } from '../core/state_models'
import { getLocalizedString } from '../ui/localization'
import { currentPage } from '../ui/page'
import { setText } from '../ui/set_text'
import { getCountryPrefix, validateCif } from '../ui/values/tax_ids'
import { getCifTranslationsLabelByCompanyCountryOrEnvironment } from './tax_id_labels'

/** On the form of the first login, which the server fills when it knows the company. */
const findsCompany = ({ dataset }: HTMLElement) => dataset.findCompany !== undefined

/** What there is to say about a tax id while it is typed. */
export function checkTyped(input: HTMLInputElement): Promise<void> {
  if (!findsCompany(input)) return evaluateCIFWarning(true, getCurrentUserActiveCompany()?.country_id)
  controller.removeCompanyInfo('first_login_form', false)
  return evaluateCIFWarning(true, controller.getSelectedCountry('first_login_form'))
}

/** The extraction service says of which country a tax id is; not every country's can be checked. */
function validateCifDextanoModel(cif: string): boolean {
  const country = currentPage().querySelector<HTMLInputElement>('input[name="country_code"]')?.value ?? ''
  return !modules.countryRepository.countryHasValidation(country) || validateCif(cif, country, false)
}

function performCifValidation(cif: string, companyCountry: string, strict = false): boolean {
  if (isDextanoActive()) return validateCifDextanoModel(cif)
  return !cif || validateCif(cif, companyCountry, strict)
}

/** Marks the tax id on display as its country sees it. `fillCompany`: what is known of a right one is filled in. */
export async function evaluateCIFWarning(fillCompany = false, country = globalConfig.countries.default): Promise<void> {
  const input = currentPage().querySelector<HTMLInputElement>('input#cif')
  if (!input) return
  const { value: cif } = input
  if (!cif) return hideInvalidCifWarning(input)
  if (/^([A-Z]{2}|[A-Z]$)/.test(cif) && !getCountryPrefix(cif) && !isDextanoActive()) return showReviewCifWarning(input)

  const { errorLabel } = getCifTranslationsLabelByCompanyCountryOrEnvironment()
  if (cif.length <= 6) return showInvalidCifWarning(input, errorLabel)
  if (fillCompany && findsCompany(input)) void controller.fillCompanyByCif(cif)
  if (!performCifValidation(cif, country, input.classList.contains('strict-cif-validation')))
    return showInvalidCifWarning(input, errorLabel)
  hideInvalidCifWarning(input)
  if (fillCompany && input.dataset.findCompanyName !== undefined) await fillBusinessName(input)
}

/** The merchant's name, from an earlier expense. */
async function fillBusinessName(input: HTMLInputElement): Promise<void> {
  const { value: cif } = input
  const name = input.closest('[data-form]')?.querySelector<HTMLInputElement>('input[name="name"]')
  if (!name || name.disabled || name.value) return
  const entries = expenseModel.getData()
  const expenses = await modules.expenseRepository.getExpensesFromFile()
  const known = expenses.find((expense) => expense.cif === cif && expense.name?.trim())?.name
  // Meanwhile the user may have typed on, or begun with another expense.
  if (!known || input.value !== cif || name.value || entries !== expenseModel.getData()) return
  name.value = known
  keepInState(name, known)
}

type Mark = 'js-review-cif' | 'js-invalid-cif'

/** Asks to look at the tax id again: nobody can tell which country it is from. */
export function showReviewCifWarning(input: HTMLInputElement): void {
  mark(input, getCifTranslationsLabelByCompanyCountryOrEnvironment().cifLabel, 'js-review-cif')
}

export function showInvalidCifWarning(input: HTMLInputElement, message: string): void {
  mark(input, message, 'js-invalid-cif')
}

export function hideInvalidCifWarning(input: HTMLInputElement): void {
  const { cifLabel, cifNifLabel } = getCifTranslationsLabelByCompanyCountryOrEnvironment()
  if (input.dataset.componentid === 'cif_selector_with_country')
    mark(input, getLocalizedString('lang-tax-identification'))
  else mark(input, globalConfig.templates.current === 'profile' ? cifNifLabel : cifLabel)
}

function mark(input: HTMLInputElement, text: string, name?: Mark): void {
  const isInvalid = name === 'js-invalid-cif'
  input.classList.toggle('js-review-cif', name === 'js-review-cif')
  input.classList.toggle('js-invalid-cif', isInvalid)
  input.ariaInvalid = isInvalid ? 'true' : null
  const label = input.labels?.[0]
  if (!label) return
  label.classList.toggle('color-3', isInvalid)
  // A star behind the text stays.
  setText(label.querySelector('span') ?? label, text)
}
