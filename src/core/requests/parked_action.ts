import { globalConfig } from '../config/global'
import { logError } from '../logging'
import { controllerMember } from '../registry'
import { type ParkedAction, sessionSockets } from './session_sockets'

/**
 * Actions park themselves in the history before their requests. The older request layer cannot repeat a request:
 * once the tokens are refreshed it runs the parked action again, or opens home when none is parked. An action that
 * sends through the newer layer goes on by itself, because that layer repeats its requests.
 */

/** The parked action of which a request was refused. */
let refused: ParkedAction | undefined
/** What ran again last. Refused once more within a minute, new tokens don't help it. */
let repeated: { action: ParkedAction; at: number } | undefined

const home: ParkedAction = { name: 'home' }

export function parkedAction(): ParkedAction | undefined {
  const action = sessionSockets.pendingMethod()
  return action.name ? action : undefined
}

export function noteRefusal(action: ParkedAction | undefined): void {
  if (action) refused = action
}

const isSame = (one: ParkedAction, other: ParkedAction) => JSON.stringify(one) === JSON.stringify(other)

export function isRefusedAgain(): boolean {
  return !!repeated && Date.now() - repeated.at < 60_000 && isSame(repeated.action, parkedAction() ?? home)
}

export function repeatParkedAction(orOpenHome = false): void {
  const action = parkedAction()
  if (action ? action !== refused : !orOpenHome) return
  refused = undefined
  repeated = { action: { ...(action ?? home) }, at: Date.now() }
  try {
    if (action) sessionSockets.executePendingMethod()
    else controllerMember('home')?.()
  } catch (error) {
    logError(error, 'REPEATED_ACTION_ERROR')
    giveUpAction(parkedAction())
  }
}

/** Its request has ended for good: no later refresh may run it. */
export function forgetAction(action: ParkedAction | undefined): void {
  if (action && action === parkedAction()) sessionSockets.emptyPendingMethod()
}

/** The action leaves a refused token to this layer, so somebody has to tell the user. */
export function giveUpAction(action: ParkedAction | undefined, reason = 'lang-default-error'): void {
  if (!action) return
  forgetAction(action)
  sessionSockets.hideLoader()
  sessionSockets.showRequestError('lang-error', reason)
  // One that the start has left to this layer would have opened the first screen.
  if (!globalConfig.templates.current) controllerMember('home')?.()
}
