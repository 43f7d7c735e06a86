// `npm run stack < report.txt`: names the lines of the source in a stack that a built app has reported.
import { existsSync, readFileSync } from 'node:fs'
import { SourceMap } from 'node:module'
import { join } from 'node:path'
import { text } from 'node:stream/consumers'
import { root } from './install.mjs'

const maps = new Map()

/** Nothing for a file of a version whose maps aren't here. */
function mapOf(file) {
  const path = join(root, 'dist-maps', `${file}.map`)
  if (!maps.has(file) && existsSync(path)) maps.set(file, new SourceMap(JSON.parse(readFileSync(path, 'utf8'))))
  return maps.get(file)
}

const report = await text(process.stdin)
console.log(
  report.replace(/[^\s(@]*\/assets\/([^\s/:]+\.js):(\d+):(\d+)/g, (place, file, line, column) => {
    const { originalSource, originalLine, originalColumn } = mapOf(file)?.findEntry(line - 1, column - 1) ?? {}
    const source = originalSource?.replace(/^(\.\.\/)+/, '')
    return source ? `${source}:${originalLine + 1}:${originalColumn + 1}` : place
  }),
)
