import { logError } from '../core/logging'
import { controller } from '../core/registry'
import { sessionAtWork } from '../core/session_at_work'
import { markField } from '../navigation/forms'
import { app_history } from '../navigation/history'
import { placeOf, type Tap } from '../navigation/routes'
import { loader } from '../ui/page'
import { showError } from './grants'
import { noteExpenses } from './known_expenses'
import { deconcile, getConciliationDataByMovementId, getMovement, reconcileMultiple } from './requests'

interface Change {
  button: HTMLElement
  tag: string
  send: () => Promise<unknown>
  /** Asks the server whether it has done it already. */
  isDone: () => Promise<boolean>
  expenses: string[]
  /** Whether they can be chosen again afterwards. */
  setsFree: boolean
  /** Shows what has come of it. */
  goOn: () => unknown
}

/** Buttons whose change has been sent: it may have taken effect even though no answer has come. */
const sent = new WeakSet<HTMLElement>()

/** Has the server make a change, once; then the phone learns of it, and the next screen shows it. */
async function change({ button, tag, send, isDone, expenses, setsFree, goOn }: Change): Promise<void> {
  const session = sessionAtWork()
  loader('show')
  try {
    const wasDone = sent.has(button) && (await isDone())
    sent.add(button)
    if (!wasDone) await send()
  } catch (error) {
    const hasHappened = sessionAtWork() === session && (await isDone().catch(() => false))
    if (sessionAtWork() !== session) return
    if (!hasHappened) {
      logError(error, tag)
      loader('hide')
      showError()
      return
    }
  }
  await noteExpenses(expenses, setsFree)
  // Also for who has gone a step back meanwhile, to a list that still offers what has been reconciled.
  const isThere = app_history.findCurrentTemplateName()?.startsWith('conciliation')
  if (sessionAtWork() === session && isThere) await goOn()
}

interface Identified {
  _id: string
}
const ids = (records: Identified[]) => records.map(({ _id }) => _id)
const hasAll = (records: Identified[], wanted: string[]) => wanted.every((id) => ids(records).includes(id))

/** Reconciles what the preview shows, with the reason that it may ask for. */
export async function conciliationReconcile({ element, ...chosen }: Tap): Promise<void> {
  const reason = placeOf(element).querySelector<HTMLTextAreaElement>('#text-motif')
  if (reason && !reason.value.trim()) {
    markField(reason)
    reason.focus()
    return
  }
  const [movements, expenses] = [ids(chosen.movements), ids(chosen.expenses)]
  const [movement] = movements as [string]
  await change({
    button: element,
    tag: 'CONCILIATION_RECONCILE_ERROR',
    send: () => reconcileMultiple(movements, expenses, reason?.value),
    async isDone() {
      if (!(await isReconciled(movement))) return false
      const group = await getConciliationDataByMovementId(movement)
      return hasAll(group.movements, movements) && hasAll(group.expenses, expenses)
    },
    expenses,
    setsFree: false,
    goOn: () => controller.conciliationDetail('slide:right', movement),
  })
}

/** Frees all that was reconciled together with an expense. */
export async function conciliationDeconcile({ element, animation, id, expenseId, expenses }: Tap): Promise<void> {
  await change({
    button: element,
    tag: 'CONCILIATION_DECONCILE_ERROR',
    send: () => deconcile(expenseId!),
    isDone: async () => !(await isReconciled(id!)),
    expenses,
    setsFree: true,
    goOn: () => controller.conciliationMovements(animation),
  })
}

const isReconciled = async (movementId: string) => [1, 2].includes((await getMovement(movementId)).conciliation_status)
