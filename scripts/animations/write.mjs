// Writes the app's vector animations: node scripts/animations/write.mjs
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { animations as cards } from './cards.mjs'
import { animations as saved } from './saved.mjs'

const folder = join(import.meta.dirname, '../../public/assets/lottie')

for (const [name, animation] of Object.entries({ ...cards, ...saved })) {
  const text = JSON.stringify(animation, (_, value) => (typeof value === 'number' ? Number(value.toFixed(3)) : value))
  writeFileSync(join(folder, `${name}.json`), `${text}\n`)
}
