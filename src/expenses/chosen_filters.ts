import { isEmpty, isNil, omitBy } from 'lodash-es'
import type { Filter } from '../core/files/file_manager'
import { readSharedList } from '../core/files/read_list'
import type { Report } from '../core/records/report'
import { controller } from '../core/registry'
import type { Tap } from '../navigation/routes'
import { isTicked } from '../ui/check_mark'
import { part } from '../ui/page'

/** Shows what passes the filters of a tapped element, or those that the user has chosen in the sheet. */
export async function search({ animation, filters }: Tap): Promise<boolean> {
  const wanted: Filter[] = filters?.length ? filters : chosenFilters(part('.page-in-page [data-form="search_filters"]'))
  const byStatus = wanted.find(({ name }) => name === 'reportStatus')
  if (byStatus) byStatus.value ??= await reportsInStatus(byStatus.statusIds)
  return controller.search(animation, wanted)
}

async function reportsInStatus(statusIds: unknown[] = []): Promise<string[]> {
  const reports = await readSharedList<Report>('reports')
  return reports.filter(({ status_id }) => statusIds.includes(status_id)).map(({ _id }) => _id)
}

/** What the form of filters says. Empty fields say nothing. */
function chosenFilters(form: HTMLElement): Filter[] {
  const chosen = (name: string) =>
    [...form.querySelectorAll<HTMLElement>(`.js-selected-item[data-name="${name}"]:not(.display-n)`)].map(
      ({ dataset }) => dataset,
    )
  const ids = (name: string) => chosen(name).map(({ id }) => Number(id))
  const range = (name: string, read: (text: string) => unknown) => {
    const entered = (end: string) => form.querySelector<HTMLInputElement>(`input[name="${name}_${end}"]`)!.value.trim()
    return omitBy({ from: read(entered('from')), to: read(entered('to')) }, isNil)
  }

  // Expenses lie in the subcategories too.
  const categories = chosen('category').flatMap(({ id, children }) => [Number(id), ...(children?.split(',') ?? [])])
  const noReport = form.querySelector('.js-custom-check[data-name="noReport"]')
  const statusIds = ids('reportStatus')
  const byValue: Filter[] = [
    { name: 'type', value: ids('type') },
    { name: 'category', value: categories },
    { name: 'noReport', value: noReport && isTicked(noReport) ? true : [] },
    { name: 'date', value: range('date', (text) => text || undefined) },
    { name: 'amount', value: range('amount', numberIn) },
  ]
  return [
    ...byValue.filter(({ value }) => value === true || !isEmpty(value)),
    ...(statusIds.length > 0 ? [{ name: 'reportStatus', statusIds }] : []),
  ]
}

function numberIn(text: string): number | undefined {
  const number = Number.parseFloat(text)
  return Number.isNaN(number) ? undefined : number
}
