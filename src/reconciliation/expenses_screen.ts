import './reconciliation.css'
import './movements.css'
import { globalConfig } from '../core/config/global'
import type { Movement } from '../core/records/movement'
import { controller, modules } from '../core/registry'
import { afterPaint } from '../ui/after_paint'
import { ListPlace } from '../ui/list_place'
import { currentPage } from '../ui/page'
import { renderTemplate } from '../ui/templates'
import { getExpensesGroupedByDay } from './candidate_expenses'
import { barButton, canConciliateMismatches } from './grants'
import { changeReconciliationExpensesEventHandler } from './selection'

export { showError as explain } from './grants'

const filters = ['lang-expense-filter-current-card', 'lang-expense-filter-card', 'lang-expense-filter-all']

/** The expenses that can justify the movements. Their user may look further than those of the movements' card. */
export async function load(movements: Movement[], expenseFilter: number | string = 0) {
  const filter = canConciliateMismatches() ? Number(expenseFilter) : 0
  const [tickets, context] = await Promise.all([
    getExpensesGroupedByDay(filter),
    modules.expenseController.listContext(),
  ])
  const [first, rest] = modules.expenseController.inTwoParts({ ...context, tickets }, place.rows || undefined)
  return { ...context, movements, filters, filter, first, rest, chosen: chosenBefore() }
}

export const place = new ListPlace()

const chooseButton = () => barButton('reconciliation-expenses')

/** Who comes back from the comparison finds the expenses ticked that they have compared. */
function chosenBefore(): string[] {
  if (globalConfig.templates.current !== 'conciliationPreview') return []
  const expenses: { _id: string }[] = JSON.parse(chooseButton().dataset.expenses || '[]')
  return expenses.map(({ _id }) => _id)
}

export function afterRender({ movements, rest, chosen }: Awaited<ReturnType<typeof load>>): void {
  const { dataset } = chooseButton()
  dataset.movements = JSON.stringify(movements)
  dataset.expenses = ''
  const list = currentPage().querySelector('.js-expenses')
  afterPaint('CONCILIATION_EXPENSES_ERROR', () => {
    list?.insertAdjacentHTML('beforeend', renderTemplate('expenses_by_day', rest))
    const boxes = [...(list?.querySelectorAll<HTMLInputElement>('.js-expense-checkbox') ?? [])]
    const again = boxes.filter(({ value }) => chosen.includes(value))
    for (const box of again) box.checked = true
    return again[0] && changeReconciliationExpensesEventHandler(again[0])
  })
}

/** Ticks made before are gone with the list. */
export function conciliationExpenseFilter(select: HTMLElement): Promise<boolean> {
  const movements = JSON.parse(select.dataset.movements!)
  return controller.conciliationExpenses(undefined, movements, (select as HTMLSelectElement).value)
}
