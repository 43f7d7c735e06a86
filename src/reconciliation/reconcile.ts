import { logError } from '../core/logging'
import { controller } from '../core/registry'
import { sessionAtWork } from '../core/session_at_work'
import { adviceOn, say } from '../navigation/feedback'
import { markField } from '../navigation/forms'
import { app_history } from '../navigation/history'
import { placeOf, type Tap } from '../navigation/routes'
import { keepForm } from '../navigation/typed_forms'
import { getLocalizedString } from '../ui/localization'
import { currentPage, loader, watchScreen } from '../ui/page'
import { showError } from './grants'
import { markExpenses, refreshExpenses } from './known_expenses'
import { deconcile, getConciliationDataByMovementId, getMovement, reconcileMultiple } from './requests'

interface Change {
  tag: string
  send: () => Promise<unknown>
  expenses: string[]
  /** Whether they can be chosen again afterwards. */
  setsFree: boolean
  /** Shows what has come of it. */
  goOn: () => unknown
}

/** Has the server make a change; then the phone learns of it, and the next screen shows it. */
export async function change({ tag, send, expenses, setsFree, goOn }: Change): Promise<void> {
  const session = sessionAtWork()
  const isSameScreen = watchScreen()
  loader('show')
  try {
    await send()
  } catch (error) {
    if (session.aborted) return
    logError(error, tag)
    if (isSameScreen()) {
      loader('hide')
      showError(error)
    } else say('problem', adviceOn(error, 'lang-default-error'))
    return
  }
  if (session.aborted) return
  markExpenses(expenses, setsFree)
  await refreshExpenses()
  if (session.aborted) return
  if (isSameScreen() || isAtOldList(expenses)) await goOn()
  else if (!setsFree) say('done', getLocalizedString('lang-conciliado'))
}

/**
 * Whether the user has gone back to a list that still offers what has been reconciled, and has chosen nothing else there:
 * who comes back finds the same expenses ticked.
 */
function isAtOldList(reconciled: string[]): boolean {
  const isList = ['conciliationMovements', 'conciliationExpenses'].includes(app_history.findCurrentTemplateName() ?? '')
  const chosen = [...currentPage().querySelectorAll<HTMLInputElement>('input:checked')]
  return isList && chosen.every(({ value }) => reconciled.includes(value))
}

/** Sends a change. When that fails it may have taken effect all the same: then the server is asked. */
export async function unlessDone(isDone: () => Promise<boolean>, send: () => Promise<unknown>): Promise<void> {
  const session = sessionAtWork()
  try {
    await send()
  } catch (error) {
    const hasHappened = !session.aborted && (await isDone().catch(() => false))
    if (!hasHappened) throw error
  }
}

/** Buttons that have sent their change before. */
const used = new WeakSet<HTMLElement>()

/** Sends the change of a button, which may be tapped again after a failure, once. */
async function once(button: HTMLElement, isDone: () => Promise<boolean>, send: () => Promise<unknown>): Promise<void> {
  if (used.has(button) && (await isDone())) return
  used.add(button)
  await unlessDone(isDone, send)
}

interface Identified {
  _id: string
}
const ids = (records: Identified[]) => records.map(({ _id }) => _id)
const hasAll = (records: Identified[], wanted: string[]) => wanted.every((id) => ids(records).includes(id))

const isReconciled = async (movementId: string) => [1, 2].includes((await getMovement(movementId)).conciliation_status)

export async function areTogether(movements: string[], expenses: string[]): Promise<boolean> {
  const [movement] = movements as [string]
  if (!(await isReconciled(movement))) return false
  const group = await getConciliationDataByMovementId(movement)
  return hasAll(group.movements, movements) && hasAll(group.expenses, expenses)
}

/** Reconciles what the preview shows, with the reason that it may ask for. */
export async function conciliationReconcile({ element, data }: Tap): Promise<void> {
  const reason = placeOf(element).querySelector<HTMLTextAreaElement>('#text-motif')
  if (reason && !reason.value.trim()) {
    markField(reason)
    reason.focus()
    return
  }
  const [movements, expenses] = [ids(JSON.parse(data.movements!)), ids(JSON.parse(data.expenses!))]
  const areDone = () => areTogether(movements, expenses)
  const reconciliation = change({
    tag: 'CONCILIATION_RECONCILE_ERROR',
    send: () => once(element, areDone, () => reconcileMultiple(movements, expenses, reason?.value)),
    expenses,
    setsFree: false,
    goOn: () => controller.conciliationDetail('slide:right', movements[0]!),
  })
  await keepForm(element, reconciliation)
}

/** Frees all that was reconciled together with an expense. */
export async function conciliationDeconcile({ element, animation, id, data }: Tap): Promise<void> {
  const isFreed = async () => !(await isReconciled(id!))
  await change({
    tag: 'CONCILIATION_DECONCILE_ERROR',
    send: () => once(element, isFreed, () => deconcile(data.idExpense!)),
    expenses: JSON.parse(data.expenses!),
    setsFree: true,
    goOn: () => controller.conciliationMovements(animation),
  })
}
