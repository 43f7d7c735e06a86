import type { Plugin } from 'vite'

/** The stand-in service, inside the development and preview servers: app and API share one address. */
export function sandbox(): Plugin {
  return { name: 'sandbox' }
}
