/*
 * Compares the names written in the sources with what really exists: texts, icons, routes, action
 * bars, behaviour classes and template helpers. The sources are searched as plain text, while
 * routes and helpers are looked up in the running code, so the modules have to be loaded before
 * the tests ask.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { basename, join } from 'node:path'
import Handlebars from 'handlebars/runtime'
import { expect, test } from 'vitest'
import { helperNames } from '../scripts/helper-names'
import { globalConfig } from './core/config/global'
import { sharedHere } from './core/late'
import { hasRoute } from './navigation/routes'

// Loaded for what they register as they run, which hasRoute and Handlebars.helpers are asked about
// below.
import.meta.glob('./*/index.ts', { eager: true })
await sharedHere()

const root = join(import.meta.dirname, '..')
const read = (file: string) => readFileSync(join(root, file), 'utf8')
/**
 * The pattern sees paths relative to src, and the prefix is added afterwards so that read finds
 * the file from the root. Tests are left out, so names in their own patterns and examples don't
 * count.
 */
const filesOf = (pattern: RegExp) =>
  readdirSync(join(root, 'src'), { recursive: true, encoding: 'utf8' })
    .filter((file) => pattern.test(file) && !/\.test\.ts$/.test(file))
    .map((file) => `src/${file}`)

const sources = [...filesOf(/\.(ts|hbs)$/), 'index.html'].map((file) => [file, read(file)] as const)

const texts = new Set<string>(JSON.parse(read('public/lang/lang_en.json')).map(({ key }: { key: string }) => key))
const icons = new Set(
  filesOf(/\.css$/).flatMap((file) => [...read(file).matchAll(/\.(icon-[\w-]+)/g)].map(([, name]) => name as string)),
)

/** One that ends in a dash is the beginning of several. */
const exists = (name: string, known: Set<string>) =>
  /[-_]$/.test(name) ? [...known].some((each) => each.startsWith(name)) : known.has(name)

test('every text and icon that the sources name exists', () => {
  // The lookbehind skips a match inside a longer name, such as one that follows a dash. Each miss
  // carries its file, so a failure shows where to look.
  const missing = sources.flatMap(([file, source]) =>
    [...source.matchAll(/(?<![\w-])(lang|icon)-[\w-]*/g)]
      .filter(([name, kind]) => !exists(name, kind === 'lang' ? texts : icons))
      .map(([name]) => `${file}: ${name}`),
  )
  expect(missing).toEqual([])
})

test('every tap leads somewhere: the routes that the sources name exist', () => {
  // Matches both spellings, an attribute in a template and a property in code: ruta: 'exitApp'
  // gives exitApp.
  const named = sources.flatMap(([file, source]) =>
    [...source.matchAll(/\b(?:ruta|route|okRoute|saves)(?:="|: ')(\w+)/g)].map(([, name]) => [name as string, file]),
  )
  // Without a lower bound, a pattern that no longer matched anything would leave an empty list and
  // the test would pass.
  expect(named.length).toBeGreaterThan(80)
  expect(named.filter(([name]) => !hasRoute(name!))).toEqual([])
})

test('the action bar that a screen names has its template', () => {
  const bars = new Set(filesOf(/^vistas\/action_bar\//).map((file) => basename(file, '.hbs')))
  // "none" stands for a screen without a bar, so it needs no template.
  const named = Object.values(globalConfig.ux.footer).filter((name) => name !== 'none')
  expect(named.length).toBeGreaterThan(5)
  expect(named.filter((name) => !bars.has(name))).toEqual([])
})

test('every behaviour that a button names by a class is known to some code', () => {
  const behaviours = (source: string) => source.match(/(?<![\w-])js-[\w-]+/g) ?? []
  const known = new Set(sources.filter(([file]) => file.endsWith('.ts')).flatMap(([, source]) => behaviours(source)))
  // Only opening button tags outside the TypeScript sources are searched; a class counts as known
  // once its name occurs anywhere in those sources.
  const named = sources
    .filter(([file]) => !file.endsWith('.ts'))
    .flatMap(([file, source]) =>
      (source.match(/<button[^>]*>/g) ?? []).flatMap(behaviours).map((name) => [name, file] as const),
    )
  expect(named.length).toBeGreaterThan(80)
  expect(named.filter(([name]) => !known.has(name))).toEqual([])
})

test("the templates' compiler knows every helper", () => {
  // A fresh Handlebars instance holds only the built-in helpers, so taking these away leaves the
  // ones registered here.
  const builtIn = Object.keys(Handlebars.create().helpers)
  const registered = Object.keys(Handlebars.helpers).filter((name) => !builtIn.includes(name))
  expect(registered.length).toBeGreaterThan(100)
  // The compiler's list may hold more names than were registered, but not fewer.
  expect(helperNames(join(root, 'src'))).toEqual(expect.arrayContaining(registered))
})
