// Writes the app's vector animations: node scripts/animations/write.mjs
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { animations } from './cards.mjs'

const folder = join(import.meta.dirname, '../../public/assets/lottie')

for (const [name, animation] of Object.entries(animations)) {
  const text = JSON.stringify(animation, (_, value) => (typeof value === 'number' ? Number(value.toFixed(3)) : value))
  writeFileSync(join(folder, `${name}.json`), `${text}\n`)
}
