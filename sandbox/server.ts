import type { Plugin } from 'vite'
import { Sandbox } from './service.ts'

/** The stand-in service, inside the development and preview servers: app and API share one address. */
export function sandbox(): Plugin {
  return {
    name: 'sandbox',
    configureServer: (server) => void server.middlewares.use(new Sandbox().handle),
    configurePreviewServer: (server) => void server.middlewares.use(new Sandbox().handle),
  }
}
