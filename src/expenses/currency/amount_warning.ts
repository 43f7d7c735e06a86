import { globalConfig } from '../../core/config/global'
import { getCurrentUserActiveCompany } from '../../core/current_user'
import { features } from '../../core/features'
import { logError } from '../../core/logging'
import { controller } from '../../core/registry'
import { langText } from '../../ui/helpers/localized'
import { getLocalizedString } from '../../ui/localization'
import { currentPage } from '../../ui/page'
import { shortAmount } from '../../ui/values/amounts'
import { entered, guessTheForm } from '../form_inputs'

const { ticket, factura, km } = globalConfig.tickets.types

/**
 * Checks what the open form says of its tax id and its amount. Neither keeps an expense from being saved. `fillCompany`:
 * a right tax id brings the name of its merchant.
 */
export async function evaluateWarnings(fillCompany: boolean): Promise<void> {
  try {
    await controller.evaluateCIFWarning(fillCompany, getCurrentUserActiveCompany()?.country_id)
  } catch (error) {
    logError(error, 'EVALUATE_WARNINGS_ERROR')
  }
  const amounts = currentPage().querySelector('#amount.js-process-warnings, #rate_amount.js-process-warnings')
  if (amounts) evaluateAmountWarning()
}

const formOfAmount = () => guessTheForm() ?? currentPage()

/** Says at the amount that it is more than the company allows without a question; the amount paid abroad has its own limit. */
export function evaluateAmountWarning(): void {
  const form = formOfAmount()
  const find = (selector: string) => form.querySelector<HTMLInputElement>(selector)
  const [amount, foreign] = [find('#amount'), find('#rate_amount')]
  const type = Number(entered(form, 'type_id'))
  const isForeign =
    features.hasFeature(features.FEATURE_MULTI_CURRENCY) &&
    (type === ticket || type === factura) &&
    find('#rates-row:not(.display-n)') !== null
  if (!amount) return
  const { maxWarning, maxWarningMsg } = (isForeign && foreign?.dataset.maxWarning ? foreign : amount).dataset
  if (!maxWarning && !isForeign) return

  const usual = type === km ? 'lang-amount' : 'lang-total-amount'
  if (isForeign && foreign) describe(foreign, usual)
  // An emptied field counts as 0, which is never too much.
  if (!maxWarning || Number(amount.value) <= Number.parseInt(maxWarning, 10)) {
    describe(amount, isForeign ? 'lang-amount-rate' : usual)
    return
  }

  const message = maxWarningMsg || getLocalizedString('lang-max-warning-default')
  const label = labelOf(amount)
  amount.classList.add('empty')
  label?.classList.add('color-3')
  label?.replaceChildren(message.replace('####', () => shortAmount(maxWarning)))
}

const labelOf = (input: HTMLInputElement) => formOfAmount().querySelector<HTMLElement>(`label[for="${input.id}"]`)

/** As it is without a warning. */
function describe(input: HTMLInputElement, key: string): void {
  const label = labelOf(input)
  // The look stays where the form has marked the field as missing.
  if (input.ariaInvalid !== 'true') input.classList.remove('empty')
  label?.classList.remove('color-3')
  const name = langText(key) + (input.classList.contains('mandatory') ? ' *' : '')
  if (label && label.innerHTML !== name) label.innerHTML = name
}
