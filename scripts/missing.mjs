// `npm run missing`: the calls to features that are not built yet.
import { readdirSync, readFileSync } from 'node:fs'
import { join, relative } from 'node:path'
import { root } from './install.mjs'

const files = readdirSync(join(root, 'src'), { recursive: true, withFileTypes: true })
  .filter((entry) => entry.isFile() && /\.(ts|hbs)$/.test(entry.name) && entry.name !== 'registry.ts')
  .map((entry) => join(entry.parentPath, entry.name))

const calls = files.flatMap((file) => {
  const text = readFileSync(file, 'utf8')
  // A call may name its type first, and its name may stand on the next line.
  return [...text.matchAll(/notBuilt(?:<[^(]*>)?\(\s*['"`]([^'"`]*)/g)].map(({ 1: name, index }) => {
    const line = text.slice(0, index).split('\n').length
    return `${relative(root, file)}:${line}  ${name}`
  })
})

for (const call of calls) console.log(call)
console.log(calls.length === 0 ? 'Nothing is missing.' : `${calls.length} calls to features that are not built yet.`)
