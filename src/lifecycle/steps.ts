import { logError } from '../core/logging'

/** What features do at fixed moments of the app's life. */
export interface Steps {
  /** Once, when the page's events are bound. */
  ready?: () => unknown
  /** At a start without a session, beside the other steps. */
  startLoggedOut?: () => unknown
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
  /** At every logout, before the login screen opens. */
  logout?: () => unknown
}

const added: Steps[] = []

export function addSteps(steps: Steps): void {
  added.push(steps)
}

/** Runs the steps of one moment, in the order of registration; one that fails is reported and stops nobody. */
export async function runSteps<Moment extends keyof Steps>(
  moment: Moment,
  ...args: Parameters<NonNullable<Steps[Moment]>>
): Promise<void> {
  for (const steps of added) {
    try {
      await (steps[moment] as ((...args: unknown[]) => unknown) | undefined)?.(...args)
    } catch (error) {
      logError(error, `steps.${moment}`)
    }
  }
}
