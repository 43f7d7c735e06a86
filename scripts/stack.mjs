// `npm run stack < report.txt`: names the lines of the source in a stack that a built app has reported.
import { readFileSync } from 'node:fs'
import { SourceMap } from 'node:module'
import { join } from 'node:path'
import { text } from 'node:stream/consumers'
import { root } from './install.mjs'

const maps = new Map()

function mapOf(file) {
  if (!maps.has(file)) {
    const path = join(root, 'dist-maps', `${file}.map`)
    maps.set(file, new SourceMap(JSON.parse(readFileSync(path, 'utf8'))))
  }
  return maps.get(file)
}

const report = await text(process.stdin)
console.log(
  report.replace(/[^\s(@]*\/assets\/([^\s/:]+\.js):(\d+):(\d+)/g, (place, file, line, column) => {
    const { originalSource, originalLine, originalColumn } = mapOf(file).findEntry(line - 1, column - 1)
    const source = originalSource?.replace(/^(\.\.\/)+/, '')
    return source ? `${source}:${originalLine + 1}:${originalColumn + 1}` : place
  }),
)
