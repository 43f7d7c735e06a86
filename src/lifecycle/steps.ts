import { featuresHere } from '../core/late'
import { logError } from '../core/logging'

/** What features do at fixed moments of the app's life. */
export interface Steps {
  /** Once, when the page's events are bound. */
  ready?: () => unknown
  /** At a start without a session, beside the other steps. */
  startLoggedOut?: () => unknown
  /** At a start with a session, beside the other steps: the first screen's code and lists can be on their way. */
  sessionFound?: () => unknown
  /** At every start, after the language has been chosen. */
  start?: () => unknown
  /** At every start, once the files are open; the phone may still keep the app from them. */
  filesReady?: () => unknown
  /** Before the first screen of a stored session. */
  startLoggedIn?: () => unknown
  /** When the app comes back to the foreground with a registered user. */
  resume?: () => unknown
  /** When a message has come: something has changed on the server that the phone shows. */
  notified?: () => unknown
  /** When the server has found the phone up to date, or could not say. */
  checked?: () => unknown
  /** When a synchronization has ended well. */
  synchronized?: () => unknown
  /** When a session ends by itself, while all of it is still there: what its user is entering would go with it. */
  expired?: () => unknown
  /** At every logout, before the login screen opens. */
  logout?: () => unknown
}

type Moment = keyof Steps

const added: Steps[] = []

/** The moments of a start. It waits for no feature that comes later; those catch up with what has passed. */
const startMoments: Moment[] = ['ready', 'startLoggedOut', 'sessionFound', 'start', 'filesReady', 'startLoggedIn']
const passed: Moment[] = []

export function addSteps(steps: Steps): void {
  added.push(steps)
  for (const moment of passed) void run(steps, moment)
}

/** Runs the steps of one moment, in the order of registration; one that fails is reported and stops nobody. */
export async function runSteps(moment: Moment): Promise<void> {
  if (startMoments.includes(moment)) passed.push(moment)
  else await featuresHere().catch((error) => logError(error, `steps.${moment}`))
  for (const steps of [...added]) await run(steps, moment)
}

async function run(steps: Steps, moment: Moment): Promise<void> {
  try {
    await steps[moment]?.()
  } catch (error) {
    logError(error, `steps.${moment}`)
  }
}
