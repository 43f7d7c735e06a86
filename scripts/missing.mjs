// `npm run missing`: the calls to features that are not built yet.
import { readdirSync, readFileSync } from 'node:fs'
import { join, relative } from 'node:path'
import { root } from './install.mjs'

const files = readdirSync(join(root, 'src'), { recursive: true, withFileTypes: true })
  .filter((entry) => entry.isFile() && /\.(ts|hbs)$/.test(entry.name) && entry.name !== 'registry.ts')
  .map((entry) => join(entry.parentPath, entry.name))

let count = 0
for (const file of files)
  readFileSync(file, 'utf8')
    .split('\n')
    .forEach((line, index) => {
      const name = line.match(/notBuilt\(\s*['"`]([^'"`]*)/)?.[1]
      if (name === undefined) return
      count += 1
      console.log(`${relative(root, file)}:${index + 1}  ${name}`)
    })
console.log(count === 0 ? 'Nothing is missing.' : `${count} calls to features that are not built yet.`)
