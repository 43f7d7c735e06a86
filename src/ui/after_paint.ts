import { logError } from '../core/logging'

/** Runs work that can wait once the page shows what it has. A failure takes nothing away: it goes to the log. */
export function afterPaint(tag: string, work: () => unknown): void {
  requestAnimationFrame(() =>
    setTimeout(async () => {
      try {
        await work()
      } catch (error) {
        logError(error, tag)
      }
    }),
  )
}
