import { isEmpty, isNil, omitBy } from 'lodash-es'
import { readSharedList } from '../../core/files/read_list'
import { readJSON } from '../../core/read_json'
import type { Report } from '../../core/records/report'
import { controller } from '../../core/registry'
import type { Tap } from '../../navigation/routes'
import { isTicked } from '../../ui/check_mark'
import { part } from '../../ui/page'
import { expenseFilters, type Filter, withReports } from './filters'

/** Shows what passes the filters of a tapped element, or those that the user has chosen in the sheet. */
export async function search({ animation, data }: Tap): Promise<boolean> {
  const filters: Filter[] | undefined = readJSON(data.filters)
  const wanted: Filter[] = filters?.length ? filters : chosenFilters(part('.page-in-page [data-form="search_filters"]'))
  const reports = wanted.some(({ statusIds }) => statusIds) ? await readSharedList<Report>('reports') : []
  return controller.search(animation, withReports(wanted, reports))
}

/** What the form of filters says. Empty fields say nothing. */
const chosenFilters = (form: HTMLElement): Filter[] =>
  Object.entries(expenseFilters).flatMap(([name, { choices, range }]) => {
    const none = choices?.none?.name
    if (none && isNoneChosen(form, none)) return { name: none, value: true }
    const value = (choices && chosenIn(form, name)) ?? (range && enteredIn(form, name, range.isDay))
    if (isEmpty(value)) return []
    return name === 'reportStatus' ? { name, statusIds: value as number[] } : { name, value }
  })

function isNoneChosen(form: HTMLElement, name: string): boolean {
  const row = form.querySelector(`.js-custom-check[data-name="${name}"]`)
  return row !== null && isTicked(row)
}

/** The values that are chosen for a filter; a category means those below it, too. */
const chosenIn = (form: HTMLElement, name: string) =>
  [...form.querySelectorAll<HTMLElement>(`.js-selected-item[data-name="${name}"]:not(.display-n)`)].flatMap(
    ({ dataset: { id, children } }) => [Number(id), ...(children?.split(',') ?? [])],
  )

function enteredIn(form: HTMLElement, name: string, isDay?: boolean) {
  const read = (end: string) => {
    const text = form.querySelector<HTMLInputElement>(`input[name="${name}_${end}"]`)!.value.trim()
    return isDay ? text || undefined : numberIn(text)
  }
  return omitBy({ from: read('from'), to: read('to') }, isNil)
}

function numberIn(text: string): number | undefined {
  const number = Number.parseFloat(text)
  return Number.isNaN(number) ? undefined : number
}
