import { keepInState } from '../core/state_models'
import { setText } from '../ui/set_text'
import { getDecimalsOrDefault, round } from '../ui/values/numbers'
import { evaluateAmountWarning } from './amount_warning'
import { entered, inputNamed } from './form_inputs'

/**
 * A form has two lines for its amount: the first takes what the user types, in the currency of the button beside it, the
 * second shows what that makes in the company's. Their names say which of them is saved as what.
 */

type Line = 'first' | 'second'
const lineOf = (form: HTMLElement, line: Line) => form.querySelector<HTMLInputElement>(`[data-line="${line}"]`)

/** Only a company with several currencies has the second line. */
export const hasRates = (form: HTMLElement): boolean => lineOf(form, 'second') !== null

/** Whether the amount can't be typed, whatever locks it. */
export const isAmountLocked = (form: HTMLElement): boolean => lineOf(form, 'first')?.disabled ?? true

/** Puts the form into a currency: that of the company leaves one line. */
export function showCurrency(form: HTMLElement, code: string, companyCode: string): void {
  const isForeign = code !== companyCode
  for (const [name, shown] of Object.entries({ currency: code, rate_currency: companyCode })) {
    const element = form.querySelector<HTMLElement>(`span[name="${name}"]`)
    if (!element) continue
    setText(element, shown)
    element.dataset.code = shown
  }
  form.querySelector('#rates-row')?.classList.toggle('display-n', !isForeign)
  rename(lineOf(form, 'first'), isForeign ? 'rate_amount' : 'amount')
  rename(lineOf(form, 'second'), isForeign ? 'amount' : 'rate_amount')
}

function rename(line: HTMLInputElement | null, name: string): void {
  if (!line) return
  line.name = name
  line.id = name
  line.parentElement?.querySelector('label')?.setAttribute('for', name)
}

/** Writes what the typed amount makes in the company's currency. */
export function convertAmount(form: HTMLElement): void {
  const [typed, converted] = [lineOf(form, 'first'), lineOf(form, 'second')]
  if (!typed || !converted) return
  const rate = Number(entered(form, 'rate'))
  const amount = rate > 0 ? (Number.parseFloat(typed.value) || 0) / rate : 0
  converted.value = round(amount, getDecimalsOrDefault(converted.dataset.decimals), true)
}

const rateFields = ['rate', 'rate_amount', 'rate_source', 'rate_datetime']

/** Keeps amount, currency and rate for the next time that the form is drawn, also while there is no rate yet. */
export function keepAmount(form: HTMLElement): void {
  const isForeign = lineOf(form, 'first')?.name === 'rate_amount'
  for (const name of [...rateFields, 'currency']) {
    const input = inputNamed(form, name)
    if (input) keepInState(input, isForeign || name === 'currency' ? input.value : null)
  }
  const amount = inputNamed(form, 'amount')
  if (!amount) return
  // Nothing typed is not the same as nothing paid: an amount that is demanded is still missing.
  keepInState(amount, amount.value === '' ? '' : Number(amount.value) || 0)
  // The tax base follows when its field is left.
  amount.dispatchEvent(new FocusEvent('focusout', { bubbles: true }))
  evaluateAmountWarning()
}
