import { whenIdle } from './idle'
import { sendReport } from './reporting'

let screen: string | undefined
let user: string | undefined
let enabled = true
let consent: Record<string, boolean> = {}

export const analytics = {
  setScreen(name: string): void {
    screen = name
  },
  setUserId(id: string): void {
    user = id
  },
  logEvent(event: string, params: Record<string, unknown>): void {
    if (!enabled) return
    const report = { event, screen, user, params, consent }
    // Most events tell of a screen that is still to be drawn.
    whenIdle(() => sendReport('analytics', report), 2000)
  },
  async setEnabled(value: boolean): Promise<void> {
    enabled = value
  },
  /** What may be stored and used, by purpose. */
  async setConsent(purposes: Record<string, boolean>): Promise<void> {
    consent = purposes
  },
}
