import { build } from 'vite'

/** Builds the app once for all journeys, as it is shipped: without `debug`. */
export async function setup(): Promise<void> {
  process.env.OUT_DIR = '.cache/journeys'
  await build({ logLevel: 'warn', build: { emptyOutDir: true } })
}
