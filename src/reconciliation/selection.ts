import type { Movement } from '../core/records/movement'
import { controller } from '../core/registry'
import { animateActionBar } from '../ui/animations'
import { getLocalizedString } from '../ui/localization'
import { currentPage, part, showActionBar } from '../ui/page'
import { barButton } from './grants'
import { listedMovement } from './movements_screen'

const RECONCILED = [1, 2]

const ticked = (name: string) => [...currentPage().querySelectorAll<HTMLInputElement>(`input[name="${name}"]:checked`)]

/** Tells how many are chosen on the button that goes on with them, which comes in with the first. */
async function showChosen(button: HTMLElement, count: number, hadNone: boolean): Promise<void> {
  const [number, word] = [button.querySelector('.js-lang-selected-num')!, button.querySelector('.tag-lang')!]
  const key = count === 1 ? 'lang-selected' : 'lang-selected-plural'
  number.textContent = String(count)
  word.className = `tag-lang ${key}`
  word.textContent = getLocalizedString(key)
  const { footer } = button.closest<HTMLElement>('[data-footer]')!.dataset
  if (hadNone) await animateActionBar(part('.action-area'), 'show', footer)
}

/** Movements are ticked to find their expenses; one that has them already leads to them. */
export async function changeReconciliationMovementsEventHandler(): Promise<void> {
  const chosen = ticked('movements[]')
  const movements = chosen.map(({ value }) => listedMovement(value)!)
  const [first] = movements
  const isReconciled = first && RECONCILED.includes(first.conciliation_status)
  if (isReconciled) {
    chosen[0]!.checked = false
    movements.shift()
  }
  const button = barButton('reconciliation-movements')
  button.dataset.movements = JSON.stringify(movements)
  if (movements.length > 0) {
    await showChosen(button, movements.length, button.closest('.display-n') !== null)
    return
  }
  void showActionBar('conciliationMovements')
  if (isReconciled) await controller.conciliationDetail('slide:right', first._id)
}

/** Several movements have one expense, or one movement has several. */
export async function changeReconciliationExpensesEventHandler(element: HTMLElement): Promise<void> {
  const box = element as HTMLInputElement
  const button = barButton('reconciliation-expenses')
  const movements: Movement[] = JSON.parse(button.dataset.movements || '[]')
  const expenses = ticked('expenses[]').map(({ value }) => ({ _id: value }))
  if (box.checked && expenses.length > 1 && movements.length > 1) {
    box.checked = false
    return
  }
  const hadNone = !button.dataset.expenses
  button.dataset.expenses = expenses.length > 0 ? JSON.stringify(expenses) : ''
  if (expenses.length > 0) await showChosen(button, expenses.length, hadNone)
  else await animateActionBar(part('.action-area'), 'hide')
}
