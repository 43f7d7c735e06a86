import { isEmpty } from 'lodash-es'
import type { Expense } from '../core/records/expense'
import { modules } from '../core/registry'
import { expenseForm } from '../navigation/expense_form'
import { asks } from '../navigation/feedback'
import { markField, readForm, showFormProblem } from '../navigation/forms'
import { getLocalizedString } from '../ui/localization'
import { shortAmount } from '../ui/values/amounts'
import { decimalsOf } from '../ui/values/money'
import { round } from '../ui/values/numbers'
import { inputOf } from './amount'
import { getUsualRoutesMode, isRouteMandatory, notInList } from './route_rules'

/** Hidden fields whose emptiness tells the server to clear them. */
const sentEmpty = ['name', 'usual_route_id', 'report_id', 'cost_center_id', 'vehicle_type_id', 'department_id']

/** Saves the mileage expense on the open form. What speaks against it is shown, and its user decides. */
export async function saveKilometres(id?: string): Promise<void> {
  const form = expenseForm()
  if (!form) return
  const { evaluateWarnings, saveForm } = modules.expenseController
  const draft = await readDraft(form)
  // To read the fields has taken back what they say of themselves.
  if (!draft) return void evaluateWarnings(true)
  await saveForm(form, id, draft, { question: 'save-kilometres-no-check-warnings' })
}

/** What the form holds; nothing when it can't be saved so, or its user would rather change it. */
async function readDraft(form: HTMLElement) {
  const { draft, problem } = readMileage(form)
  if (problem) return void showFormProblem(problem)
  const currency = inputOf(form, 'amount')?.dataset.currency
  const doubt = modules.expenseController.openFields(form) ? undefined : doubtAboutAmount(draft, currency)
  const goOn = { name: getLocalizedString('lang-ok'), event_class: 'save-kilometres-no-check-amount' }
  if (doubt && !(await asks('', doubt, goOn))) return undefined
  return draft
}

/** What the form holds, and what speaks against its save. */
export function readMileage(form: HTMLElement) {
  const { draftOf, openFields } = modules.expenseController
  const name = inputOf(form, 'name')?.value.trim()
  // A name tells the route as well as the company's list.
  const isNameAsked = inputOf(form, 'name')?.classList.contains('mandatory')
  const isRouteMissing = !name && !isNameAsked && isRouteMandatory(getUsualRoutesMode())
  const companyRoute = inputOf(form, 'custom_fields.__trayecto')
  companyRoute?.classList.toggle('mandatory', isRouteMissing)
  const { record, problem } = readForm(form, sentEmpty, openFields(form))
  const distance = inputOf(form, 'distance')
  const route = inputOf(form, 'usual_route_id') ?? companyRoute
  // The user can't type it: it comes with the route.
  if (route && distance?.disabled && !distance.value) markField(route)
  return { draft: draftOf(routeNamed(record), { taxes: [] }), problem }
}

/** The route as it is stored: its id only where it has one, and a name. */
function routeNamed(record: Record<string, unknown>): Record<string, unknown> {
  const { name, origin, destination, usual_route_id, custom_fields }: Partial<Expense> = record
  const hasNoRoute = custom_fields && '__trayecto' in custom_fields && isEmpty(custom_fields.__trayecto)
  return {
    ...record,
    ...(usual_route_id === notInList && { usual_route_id: '' }),
    ...(!name && origin && destination && { name: `${origin} ${destination}` }),
    ...(hasNoRoute && { custom_fields: { ...custom_fields, __trayecto: '' } }),
  }
}

/** To the cent, however many decimals the company wants to see, but for money that has none. */
function doubtAboutAmount({ distance, unit_price, amount }: Partial<Expense>, currency?: string): string | undefined {
  const amountOf = (value: unknown) => round(value as string, decimalsOf({ currency }), true)
  const computed = amountOf(Number(distance) * Number(unit_price))
  if (computed === amountOf(amount)) return undefined
  const sum = `${shortAmount(Number(distance))} x ${shortAmount(Number(unit_price))} = ${shortAmount(computed)}`
  return [
    getLocalizedString('lang-distance-amount-error-1'),
    sum,
    getLocalizedString('lang-distance-amount-error-2'),
  ].join('\n')
}
