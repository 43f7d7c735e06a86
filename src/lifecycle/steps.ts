/** What features do at fixed moments of the app's life. A step that fails is reported and stops nobody. */
export interface Steps {
  /** Once, when the page's events are bound. */
  ready?: () => unknown
  /** At the start, after the language and before the stores; awaited. */
  start?: () => unknown
  /** At the start, once the files can be read; awaited. */
  storesReady?: () => unknown
  /** When the app comes back to the foreground with a registered user. */
  resume?: () => unknown
  /** At every logout, before the login screen opens. */
  logout?: () => unknown
}

const added: Steps[] = []

export function addSteps(steps: Steps): void {
  added.push(steps)
}

/** Runs the features' steps of one moment, in the order of registration. */
export async function runSteps(_moment: keyof Steps): Promise<void> {
  throw new Error('unbuilt')
}
