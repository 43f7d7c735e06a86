import { Context } from './context'
import { Screen } from './screen'

/**
 * Stands for the part of `playwright-core` that journeys use, with Debian's WebKit in place of Chromium: Playwright's own
 * has to be fetched from elsewhere, and isn't to be had for every system.
 */
export const webkit = {
  async launch() {
    const screen = await Screen.open()
    const contexts = new Set<Context>()
    return {
      contexts: () => [...contexts],
      async newContext({ locale }: { locale: string }) {
        const context = await new Context(screen).open(locale)
        contexts.add(context)
        return context.once('close', () => contexts.delete(context))
      },
    }
  },
}
