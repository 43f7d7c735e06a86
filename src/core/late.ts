import { whenIdle } from '../platform/idle'
import { socket } from './socket'

/**
 * Before the first screen only what it needs is loaded. The features' tables follow when it is painted, and everything
 * else when it is needed, or as soon as the phone is idle, so that nothing is missing once the network is gone.
 */
type File<Code> = () => Promise<Code>

/** What code that can't be had rejects with. */
export class CodeMissing extends Error {
  override name = 'CodeMissing'
}

const files = new Set<File<unknown>>()
/** What code that arrives late finds in place. */
const shared: File<unknown>[] = []

/** Has a file fetched when the phone is idle; whoever needs it sooner calls the result. */
export function lateFile<Code>(load: File<Code>): File<Code> {
  let arrival: Promise<Code> | undefined
  // An import takes a while even when the file is there already.
  const fetchOnce = () => {
    arrival ??= load().catch((error) => {
      arrival = undefined
      throw new CodeMissing(String(error), { cause: error })
    })
    return arrival
  }
  files.add(fetchOnce)
  return fetchOnce
}

/** A file that registers what other features use, modules and template helpers: it is there before any late code runs. */
export function addShared(load: File<unknown>): void {
  shared.push(lateFile(load))
}

/** Brings the tables of the features that no start begins with. */
let loadFeatures: File<unknown> | undefined
/** Where nobody has announced any, as in tests, nothing is missing. */
let areFeaturesHere = true

/** Names the file that names these features. It comes as soon as the first screen is painted. */
export function addFeatures(load: File<unknown>): void {
  areFeaturesHere = false
  const libraries = [...files]
  loadFeatures = lateFile(async () => {
    await load()
    areFeaturesHere = true
    // They serve more taps than a library does: it comes after them.
    for (const library of libraries) if (files.delete(library)) files.add(library)
  })
}

export const hasFeatures = (): boolean => areFeaturesHere

/** Whoever acts on what any feature may have plugged in waits for this, unless `hasFeatures()`. */
export const featuresHere = async (): Promise<unknown> => loadFeatures?.()

/** All that features share. */
export async function sharedHere(): Promise<void> {
  const loadAllShared = () => Promise.all(shared.map((loadShared) => loadShared()))
  // Some of it is known before the features are: a slow line brings both at once.
  await Promise.all([loadAllShared(), areFeaturesHere || featuresHere().then(loadAllShared)])
}

/** A late file, with all that features share. */
export async function withShared<Code>(load: File<Code>): Promise<Code> {
  const [code] = await Promise.all([load(), sharedHere()])
  return code
}

export const lateSockets = {
  /** Keeps the page from further taps while the code behind one is on its way, and tells the user when it can't be had. */
  coverWhile: socket<(arrival: Promise<unknown>) => unknown>(() => undefined),
}

/** The functions of a late file, each with the promise of its result. */
type Late<Code> = {
  // biome-ignore lint/suspicious/noExplicitAny: any function can arrive late
  [Name in keyof Code as Code[Name] extends (...args: any[]) => unknown ? Name : never]: Code[Name] extends (
    ...args: infer Args
  ) => infer Result
    ? (...args: Args) => Promise<Awaited<Result>>
    : never
}

/**
 * The functions of a file that arrives late, for the tables of a feature: `const report = late(() => import('./report'))`
 * and then `report.edit`. A call waits for the file. `first`: it serves a screen that a start can begin with, and waits
 * for nothing else.
 */
export function late<Code extends object>(load: File<Code>, { first = false } = {}): Late<Code> {
  let code: Code | undefined
  const file = lateFile(load)
  const call =
    (name: string) =>
    async (...args: unknown[]) => {
      if (!code) {
        const arrival = first ? file() : withShared(file)
        lateSockets.coverWhile(arrival)
        code = await arrival
      }
      return (Reflect.get(code, name) as (...args: unknown[]) => unknown)(...args)
    }
  return new Proxy({} as Late<Code>, { get: (_, name) => call(String(name)) })
}

/** How long a new screen has the phone to itself, and how long a row of them at most: then a lost network would show. */
const quietTime = 2000
const longestWait = 10_000

/** From this mark on the app needs no network for its code. */
const ALL_HERE = 'all code is here'

let isFetching = false
let lastScreen = 0

/** One file at a time, so that nobody who uses the app waits for it. Without a network the next screen goes on. */
export async function fetchLateFiles(): Promise<void> {
  lastScreen = performance.now()
  if (isFetching || files.size === 0) return
  isFetching = true
  const end = lastScreen + longestWait
  const idle = () => new Promise<void>((resolve) => whenIdle(resolve))
  const quiet = async () => {
    const left = () => Math.min(lastScreen + quietTime, end) - performance.now()
    while (left() > 0) await new Promise((resolve) => setTimeout(resolve, left()))
    await idle()
  }
  try {
    await idle()
    // Any tap may need it.
    await sharedHere()
    for (const load of files) {
      await quiet()
      await load()
      files.delete(load)
    }
    performance.mark(ALL_HERE)
  } catch {
    // Whoever needs the file before the next try is told.
  }
  isFetching = false
}
