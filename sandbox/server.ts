import type { Connect, Plugin } from 'vite'
import { Sandbox } from './service.ts'

/** The stand-in service, inside the development and preview servers: app and API share one address. */
export function sandbox(): Plugin {
  return { name: 'sandbox', configureServer: mount, configurePreviewServer: mount }
}

/**
 * Each server has a sandbox of its own, made when it is first asked: many servers of a test run never are.
 * Vite itself lets `localhost` and `127.0.0.1`, the two hosts, talk to one another.
 */
function mount({ middlewares }: { middlewares: Connect.Server }): void {
  let own: Sandbox | undefined
  middlewares.use((request, response, next) => {
    own ??= new Sandbox()
    void own.handle(request, response, next)
  })
}
