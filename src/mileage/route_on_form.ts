import type { UsualRoute } from '../core/records/usual_route'
import { choose } from '../navigation/choice_field'
import { getLocalizedString } from '../ui/localization'
import { round } from '../ui/values/numbers'
import { inputOf, writeDistance } from './amount'
import { allowsTypedRoutes, canEditDistanceNow, companyRouteOf, notInList } from './route_rules'

export type Route = Pick<UsualRoute, 'name' | 'origin' | 'destination' | 'distance'> & { id: number | string }

/** Lets the distance be typed, or locks it, as the route demands. */
function openDistance(form: HTMLElement, hasCompanyRoute = false): void {
  const input = inputOf(form, 'distance')
  const isOpen = canEditDistanceNow(hasCompanyRoute)
  if (input && isOpen !== undefined && !('locked' in input.dataset)) input.disabled = !isOpen
}

function measure(form: HTMLElement, distance: number, hasCompanyRoute = false): void {
  openDistance(form, hasCompanyRoute)
  writeDistance(form, distance)
}

function write(form: HTMLElement, values: Record<string, string>): void {
  for (const [name, value] of Object.entries(values)) {
    const input = inputOf(form, name)
    if (input) input.value = value
  }
}

/** Shows the fields for the two ends below the route, or hides them. */
function showEnds(form: HTMLElement, isShown: boolean): void {
  const ends = form.querySelector<HTMLElement>('.js-route-ends')
  ends?.classList.toggle('display-n', !isShown)
  for (const end of ends?.querySelectorAll('input') ?? [])
    end.classList.toggle('mandatory', isShown && 'mandatory' in ends!.dataset)
}

const titleOf = ({ name, origin, destination }: Omit<Route, 'id' | 'distance'>): string =>
  name || [origin, destination].filter(Boolean).join(' - ') || getLocalizedString('lang-add-manual-route')

/** Puts a route into the form, in place of any other. */
export function putRoute(form: HTMLElement, { id, name, origin, destination, distance }: Route): void {
  choose(inputOf(form, 'usual_route_id')!, { id, name: titleOf({ name, origin, destination }) })
  write(form, { name, origin, destination })
  showEnds(form, true)
  measure(form, distance)
}

/** The user has taken the route away. */
export function onRouteChange(input: HTMLElement): void {
  const { form, value } = input as HTMLInputElement
  if (value) return
  write(form!, { name: '', origin: '', destination: '' })
  showEnds(form!, false)
  measure(form!, 0)
}

/** Another end makes it another route: its name goes, and its user types the distance. */
export function onRouteEndChange(end: HTMLElement): void {
  const form = (end as HTMLInputElement).form!
  const [origin = '', destination = ''] = ['origin', 'destination'].map((name) => inputOf(form, name)?.value)
  choose(inputOf(form, 'usual_route_id')!, { id: notInList, name: titleOf({ name: '', origin, destination }) })
  write(form, { name: '' })
  openDistance(form)
}

/** A route of the company's list was chosen, or taken away. */
export function onCompanyRouteChange(input: HTMLElement): void {
  const { form, value } = input as HTMLInputElement
  const route = companyRouteOf({ custom_fields: { __trayecto: value } })
  write(form!, { name: route?.label ?? '' })
  // Whoever keeps the list types it as their language writes numbers.
  measure(form!, round(route?.value, 10), route !== undefined)
  form!.querySelector('.js-route-name')?.classList.toggle('display-n', route !== undefined || !allowsTypedRoutes())
}
