import { rmSync } from 'node:fs'
import { build } from 'vite'

export const builtApp = '.cache/journeys'
/** Pictures of what the phones showed when a journey failed. */
export const pictures = '.cache/failures'

/** Builds the app once for all journeys, as it is shipped: without `debug`. Beside it lies a module for the tests. */
export async function setup(): Promise<void> {
  rmSync(pictures, { recursive: true, force: true })
  process.env.OUT_DIR = builtApp
  await build({ logLevel: 'warn', build: { emptyOutDir: true, sourcemap: false } })
  const lib = { entry: 'test/phone_store.ts', formats: ['es' as const], fileName: 'phone_store' }
  await build({ logLevel: 'warn', publicDir: false, build: { emptyOutDir: false, sourcemap: false, lib } })
}
