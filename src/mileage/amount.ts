import { getCurrentUser } from '../core/current_user'
import { modules } from '../core/registry'
import { unmark } from '../navigation/control_handlers'
import { decimalsOf } from '../ui/values/money'
import { round } from '../ui/values/numbers'

export const inputOf = (form: HTMLElement, name: string) =>
  form.querySelector<HTMLInputElement>(`input[name="${CSS.escape(name)}"]`)

const numberIn = (form: HTMLElement, name: string): number => Number.parseFloat(inputOf(form, name)?.value ?? '')

/** Writes a number as its field shows numbers. */
function write(input: HTMLInputElement | null, value: number): void {
  if (!input) return
  input.value = round(value, decimalsOf(input.dataset), true)
  unmark(input)
}

/** Computes what the distance on the form makes at its price; where one is missing, the amount stays. */
export function computeAmount(form: HTMLElement): void {
  const typedPrice = numberIn(form, 'unit_price')
  const price = Number.isNaN(typedPrice) ? Number(getCurrentUser()?.distance_unit_price ?? Number.NaN) : typedPrice
  const amount = inputOf(form, 'amount')
  const computed = numberIn(form, 'distance') * price
  if (!amount || Number.isNaN(computed)) return
  write(amount, computed)
  if (amount.classList.contains('js-process-warnings')) modules.expenseController.evaluateAmountWarning()
}

/** The user has changed the distance or the price. One that is only passed through keeps all its decimals, and the amount. */
export function calculateDistanceAmountEventHandler(field: HTMLElement): void {
  const input = field as HTMLInputElement
  // An empty one is still to be filled in.
  if (input.value) modules.dynamicFieldsController.setInputNumberValue(input, input.value)
  computeAmount(input.form!)
}

const isRoundTrip = (form: HTMLElement): boolean => inputOf(form, 'is_round_trip')?.value === 'true'

/** Doubles the distance for the way there and back, or halves it again. */
export function changeIsRoundTripEventHandler(input: HTMLElement): void {
  const form = (input as HTMLInputElement).form!
  const distance = numberIn(form, 'distance')
  if (Number.isNaN(distance)) return
  write(inputOf(form, 'distance'), isRoundTrip(form) ? distance * 2 : distance / 2)
  computeAmount(form)
}

/** Puts the length of a route into the form, one way. */
export function writeDistance(form: HTMLElement, distance: number): void {
  const input = inputOf(form, 'distance')
  write(input, isRoundTrip(form) ? distance * 2 : distance)
  // A route has the limits of a typed distance. Without one, the distance is still to be typed.
  if (input && distance) modules.dynamicFieldsController.setInputNumberValue(input, input.value)
  computeAmount(form)
}
