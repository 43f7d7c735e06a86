import { readdirSync, readFileSync } from 'node:fs'
import { dirname, join, normalize } from 'node:path'
import { beforeAll, expect, test } from 'vitest'
import { sharedHere } from './core/late'
import { controller, modules } from './core/registry'

/** Each of these folders may use those before it; a feature, which is any other folder, may use all of them. */
const frame = ['vistas', 'platform', 'core', 'ui', 'navigation', 'lifecycle']

/** Through the registry, each feature may call those before it ... */
const features =
  `session masterdata alerts fields taxes ocr expenses mileage capture reports advances cards notifications
  reconciliation profile team developer`.split(/\s+/)

/**
 * ... and these few call one after it, which makes a circle: neither can be understood, or left out, without the other.
 * Before you add to them, let the later one plug in, or move the function to where it is needed.
 */
const backwards = [
  'session calls masterdata', // The names of countries ...
  'session calls taxes', // ... and of their tax ids.
  'session calls alerts', // The rules come with the user's companies.
  'session calls notifications', // The phone is registered for whoever is logged in.
  'alerts calls expenses', // Some rules ask what else was spent that day.
  'taxes calls expenses', // An earlier expense can name the merchant of a tax id ...
  'ocr calls expenses', // ... and that of a receipt.
  'expenses calls mileage', // The form knows every kind of expense ...
  'expenses calls capture', // ... its pictures ...
  'expenses calls reports', // ... and what its report allows.
  'expenses calls notifications', // Messages about an expense go with it.
  'reports calls advances', // Each names the other.
]

const folderOf = (path: string) => path.split('/')[0]!

function mayUse(user: string, used: string): boolean {
  const [from, to] = [frame.indexOf(user), frame.indexOf(used)]
  return user === used || (to > -1 && (from === -1 || to < from))
}

const files = readdirSync(import.meta.dirname, { recursive: true, encoding: 'utf8' })
const code = files.filter((file) => file.includes('/') && /(?<!\.test)\.ts$/.test(file))
const read = (file: string) => readFileSync(join(import.meta.dirname, file), 'utf8')

test('imports go left, and features reach one another through the registry', () => {
  const wrong = code.flatMap((file) =>
    [...read(file).matchAll(/\b(?:from|import)[\s(]+'(\..+?)'/g)]
      .map(([, path]) => normalize(join(dirname(file), path!)))
      .filter((used) => !mayUse(folderOf(file), folderOf(used)))
      .map((used) => `${file} uses ${used}`),
  )
  expect(code.length).toBeGreaterThan(100)
  expect(wrong).toEqual([])
})

/** The members of the registry that a file calls. */
function calledIn(source: string): string[] {
  const taken = [...source.matchAll(/\{([^{}]+)\} = (?:modules|controller)$/gm)].flatMap(([, names]) =>
    names!.split(','),
  )
  const called = [...source.matchAll(/\b(?:modules|controller)\.(\w+)/g)].map(([, name]) => name!)
  return [...called, ...taken.map((name) => name.split(':')[0]!.trim())]
}

/** Which feature registers a name. */
const owners: Record<string, string | undefined> = {}

beforeAll(async () => {
  for (const [path, load] of Object.entries(import.meta.glob('./*/index.ts'))) {
    await load()
    await sharedHere()
    for (const name of [...Object.keys(modules), ...Object.keys(controller)]) owners[name] ??= path.split('/')[1]
  }
})

test('features call one another in one direction, but for those that are listed', () => {
  /** A new feature may call all others. */
  const placeOf = (feature: string) => (features.includes(feature) ? features.indexOf(feature) : features.length)
  const calls = code
    .filter((file) => !frame.includes(folderOf(file)))
    .flatMap((file) => calledIn(read(file)).map((name) => [folderOf(file), owners[name] ?? 'core'] as const))
    .filter(([, called]) => !frame.includes(called))
  const back = calls.filter(([caller, called]) => placeOf(called) > placeOf(caller))
  expect(calls.length).toBeGreaterThan(300)
  expect([...new Set(back.map(([caller, called]) => `${caller} calls ${called}`))].sort()).toEqual(backwards.sort())
})

/** What a file takes out of objects, as "object.member". */
function takenIn(source: string): string[] {
  const members = [...source.matchAll(/\b(\w+)(?=\s*\.(\w+))/g)].map(([, object, member]) => `${object}.${member}`)
  const unpacked = [...source.matchAll(/\{([^{}]+)\} =\s+(?:modules\.)?(\w+)$/gm)].flatMap(([, names, object]) =>
    names!.split(',').map((name) => `${object}.${name.split(':')[0]!.trim()}`),
  )
  return [...members, ...unpacked]
}

test('the registry offers only functions that another feature calls', () => {
  const taken = code.map((file) => ({ folder: folderOf(file), members: new Set(takenIn(read(file))) }))
  const idle = Object.entries(modules).flatMap(([name, module]) =>
    Object.entries(module)
      .filter(([, member]) => typeof member === 'function')
      .map(([member]) => `${name}.${member}`)
      .filter((member) => !taken.some(({ folder, members }) => folder !== owners[name] && members.has(member))),
  )
  expect(idle).toEqual([])
})
