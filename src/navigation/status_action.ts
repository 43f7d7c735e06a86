import { globalConfig } from '../core/config/global'
import { logError } from '../core/logging'
import type { ReportHistoryEntry } from '../core/records/report'
import { type Failure, failureOf, isRefusal } from '../core/requests/answers'
import { sessionAtWork } from '../core/session_at_work'
import { Store } from '../core/store'
import type { TextKey } from '../core/text_keys'
import { isInFront, loader } from '../ui/page'
import { adviceOn, say } from './feedback'
import { app_history } from './history'
import type { Tap } from './routes'
import { noteAsStored } from './touched_fields'
import { keepForm } from './typed_forms'

/** What a tapped action says of itself to the screen on which its user confirms it. */
export const chosenAction = ({ data }: Tap) => ({
  /** Where it leads. */
  status_id: data.targetStatusId ?? '',
  action_id: data.actionId ?? '',
  action_name: data.actionName ?? '',
  company_id: data.companyId ?? '',
  department_id: data.departmentId ?? '',
})

/** An action that moves a record on in its workflow; the user has confirmed it on a screen of its own. */
interface StatusAction<Moved> {
  /** The form of that screen. */
  form: HTMLElement
  /** The screen of the record, to which the user goes back. */
  origin: string
  /** What has to be done first. If it fails, the action hasn't been sent. */
  prepare?(): Promise<unknown>
  send(): Promise<Moved>
  /** The record, if the server has carried out the action already. */
  findTaken(): Promise<Moved | undefined>
  /** True when the user is asked something before the action can go on. */
  asksFirst?(refusal: Failure): boolean
  /** Brings the phone's records into line. */
  keep(record: Moved): Promise<unknown>
  errorTag: string
  /** The key of the text that says it hasn't worked. */
  problem: TextKey
}

interface Movable {
  _id: string
  status_id: number
}

/** A record as the server has given it after its last action, if that was this one's. */
export function movedRecord(id: string): Movable | undefined {
  const record = Store.getData<Movable>('movedRecord')
  return record?._id === id ? record : undefined
}

/** Forms whose action has been sent: it may have taken effect even though no answer has come. */
const sent = new WeakSet<HTMLElement>()

/** Carries the action out once, however its answers travel. */
export const takeAction = <Moved extends Movable>(action: StatusAction<Moved>): Promise<void> =>
  keepForm(action.form, take(action))

async function take<Moved extends Movable>(action: StatusAction<Moved>): Promise<void> {
  const { form, errorTag } = action
  const [session, wasSent] = [sessionAtWork(), sent.has(form)]
  loader('show')
  let record: Moved | undefined
  try {
    if (wasSent) record = await action.findTaken()
    if (!record) {
      await action.prepare?.()
      sent.add(form)
      record = await action.send()
    }
  } catch (failure) {
    if (session.aborted) return
    // The second time it may be refused because a slow service has carried out the first one meanwhile.
    const isUnknown = sent.has(form) && (wasSent || !isRefusal(failure))
    if (!isUnknown) sent.delete(form)
    if (action.asksFirst?.(failureOf(failure))) return
    if (isUnknown) record = await action.findTaken().catch(() => undefined)
    if (session.aborted) return
    if (!record) {
      logError(failure, errorTag)
      loader('hide')
      say('problem', adviceOn(failure, action.problem))
      return
    }
  }
  if (session.aborted) return
  noteAsStored(form)
  Store.setData('movedRecord', record)
  // The server has done it, whatever becomes of the phone's own record.
  await action.keep(record).catch((error) => logError(error, errorTag))
  if (isInFront(form)) app_history.goBack(true)
  // The user has left without waiting for the answer.
  else app_history.reloadList(globalConfig.templates.current === action.origin)
}

interface WithHistory {
  history?: ReportHistoryEntry[]
}

/** Whether a record has come to a status since it was last known. The service lists its steps in an order of its own. */
export function hasMoved(now: WithHistory, known: WithHistory, statusId: number): boolean {
  const times = ({ history = [] }: WithHistory) =>
    history.filter(({ transition }) => transition.status_id === statusId).length
  return times(now) > times(known)
}
