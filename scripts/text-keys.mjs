// Writes the keys of the texts as a type, so that one without a text doesn't compile.
import { readFileSync, writeFileSync } from 'node:fs'

const read = (file) => readFileSync(new URL(`../${file}`, import.meta.url), 'utf8')
const keys = JSON.parse(read('public/lang/lang_en.json')).map(({ key }) => `\n  | '${key}'`)
writeFileSync(
  new URL('../src/core/text_keys.ts', import.meta.url),
  `// Written from the English texts by \`npm run format\`.\nexport type TextKey =${keys.join('')}\n`,
)
