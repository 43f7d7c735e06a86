import { readdirSync, readFileSync } from 'node:fs'
import { dirname, join, normalize } from 'node:path'
import { expect, test } from 'vitest'

/** Each of these folders may use those before it; a feature, which is any other folder, may use all of them. */
const frame = ['vistas', 'platform', 'core', 'ui', 'navigation', 'lifecycle']

const folderOf = (path: string) => path.split('/')[0]!

function mayUse(user: string, used: string): boolean {
  const [from, to] = [frame.indexOf(user), frame.indexOf(used)]
  return user === used || (to > -1 && (from === -1 || to < from))
}

test('imports go left, and features reach one another through the registry', () => {
  const files = readdirSync(import.meta.dirname, { recursive: true, encoding: 'utf8' })
  const code = files.filter((file) => file.includes('/') && /(?<!\.test)\.ts$/.test(file))
  const wrong = code.flatMap((file) =>
    [...readFileSync(join(import.meta.dirname, file), 'utf8').matchAll(/\b(?:from|import)[\s(]+'(\..+?)'/g)]
      .map(([, path]) => normalize(join(dirname(file), path!)))
      .filter((used) => !mayUse(folderOf(file), folderOf(used)))
      .map((used) => `${file} uses ${used}`),
  )
  expect(code.length).toBeGreaterThan(100)
  expect(wrong).toEqual([])
})
