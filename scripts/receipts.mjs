// `npm run receipts`: photographs receipts of many layouts, reads them, and tells how many fields come out right.
import { createServer } from 'vite'
import { findChromium, installPackages, root } from './install.mjs'

installPackages()
const vite = await createServer({
  root,
  server: { middlewareMode: true },
  appType: 'custom',
  logLevel: 'warn',
  // Beside a running app.
  cacheDir: '.cache/receipts',
  ssr: { noExternal: ['jsvat-next'] },
})
const { readAll } = await vite.ssrLoadModule('/test/receipts/read_all.ts')
const { right, times } = await readAll(findChromium(), console.log)
await vite.close()
console.log()
for (const [field, count] of Object.entries(right)) console.log(field.padEnd(8), `${count} of ${times.length}`)
console.log(`\nRecognized letters become fields in ${Math.max(...times).toFixed(1)} ms at most.`)
process.exit()
