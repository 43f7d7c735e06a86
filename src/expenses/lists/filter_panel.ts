import './filters.css'
import { getActiveCompanyId } from '../../core/current_user'
import { logError } from '../../core/logging'
import { modules } from '../../core/registry'
import { initDatePicker } from '../../navigation/pickers'
import { dayjs } from '../../ui/dates'
import { getLocalizedString } from '../../ui/localization'
import { part } from '../../ui/page'
import { loadPartialTemplate } from '../../ui/templates'
import { amountInField } from '../../ui/values/money'
import { expenseFilters, type Filter } from './filters'

/** The list whose filters the form has begun with. */
let drawnFor: object | undefined

/**
 * Puts the form into the sheet, unless it is there with what the user has already chosen. When the list is shown anew,
 * choices that nobody has searched with are gone.
 */
export async function fillFilterPanel(list: { filters: Filter[] }): Promise<void> {
  const panel = part('.page-in-page')
  if (drawnFor === list && panel.querySelector('[data-form="search_filters"]')) return
  drawnFor = list
  try {
    await drawFilterForm(panel, list.filters)
  } catch (error) {
    drawnFor = undefined
    logError(error, 'HOME_DEFERRED_ERROR_6')
  }
}

async function drawFilterForm(panel: HTMLElement, filters: Filter[]): Promise<void> {
  const inputs = inputsOfRanges(filters)
  loadPartialTemplate('search_filters', panel, { groups: await groupsOfChoices(filters), inputs })
  // The first time, the sheet has opened before there was anything to name it by.
  panel.ariaLabel = getLocalizedString('lang-search-filters')
  const inputOf = (name: string) => panel.querySelector<HTMLInputElement>(`[name="${name}"]`)!
  await Promise.all(inputs.filter(({ isDay }) => isDay).map(({ name, value }) => initDatePicker(inputOf(name), value)))
}

const filterNamed = (filters: Filter[], name?: string) => filters.find((filter) => filter.name === name)

async function groupsOfChoices(filters: Filter[]): Promise<object[]> {
  const groups = []
  for (const [name, { choices }] of Object.entries(expenseFilters)) {
    if (!choices) continue
    const { statusIds, value } = filterNamed(filters, name) ?? {}
    const chosen = statusIds ?? value
    const isChosen = (id: number) => Array.isArray(chosen) && chosen.includes(id)
    const entries = (await choices.offer()).map((choice) => ({ ...choice, chosen: isChosen(choice.id) }))
    groups.push({ ...choices, name, entries, isNoneChosen: Boolean(filterNamed(filters, choices.none?.name)?.value) })
  }
  return groups
}

const ends = ['from', 'to'] as const
type End = (typeof ends)[number]

const inputsOfRanges = (filters: Filter[]) =>
  Object.entries(expenseFilters).flatMap(([filter, { range }]) => {
    if (!range) return []
    const { isDay } = range
    const chosen = filterNamed(filters, filter)?.value ?? {}
    const currency = modules.companyRepository.getCompanyCurrencyCode(getActiveCompanyId())
    return ends.map((end) => ({
      name: `${filter}_${end}`,
      label: range[end],
      isDay,
      currency,
      value: isDay ? dayShown(end, chosen[end]) : amountShown(end, chosen[end], currency),
    }))
  })

/** The last year, unless the user has chosen other days. */
function dayShown(end: End, chosen: unknown): string {
  const byDefault = end === 'from' ? dayjs().subtract(1, 'year') : dayjs()
  return String(chosen ?? byDefault.format('YYYY-MM-DD'))
}

/** From 0 on, without an end. */
const amountShown = (end: End, chosen: unknown, currency: string): string =>
  chosen || end === 'from' ? amountInField(Number(chosen), { currency }) : ''
