import { read, readAll, write } from '../platform/database'
import { restartApp } from '../platform/life_cycle'
import { connectPages } from '../platform/other_pages'
import { getGMTDateObj } from './dates'
import { serverTime } from './server_time'
import { changeSession } from './session_at_work'
import { socket } from './socket'

const values = new Map<string, string>()
/** Keys whose present value is not on the device yet. */
const unsaved = new Set<string>()
/** Whose data this page shows; nobody's while it waits at the login. */
let shown: string | undefined

/**
 * Small values by key, kept on the device. They are read into memory once at the start, so reads are
 * synchronous; writes go out in order, and `saved()` resolves when all of them are on the device.
 */
export const keyValues = {
  getItem: (key: string): string | null => values.get(key) ?? null,
  setItem(key: string, value: string): void {
    if (values.get(key) === String(value)) return
    values.set(key, String(value))
    keep(key)
  },
  removeItem(key: string): void {
    if (values.delete(key)) keep(key)
  },
  /** Every key in use. */
  keys: (): string[] => [...values.keys()],
}

/** Reads the stored entries into memory; nothing else here works before. */
export function loadKeyValues(): Promise<void> {
  // First of all: what another page writes during the reading has its turn afterwards.
  tellOtherPages ??= connectPages('entries', (keys: string[]) => inOrder(() => takeOver(keys)))
  return inOrder(async () => {
    const stored = await readAll('entries')
    values.clear()
    for (const [key, { bytes }] of stored) values.set(key, new TextDecoder().decode(bytes))
    noteOwner()
  })
}

/** Resolves when every write made so far is on the device; rejects when one could not be made. */
export const saved = (): Promise<void> => inOrder(() => writeUnsaved([...unsaved]))

/** Takes entries that have been removed off the device, also when it has no room for what has been set meanwhile. */
export const erased = (keys: string[]): Promise<void> =>
  inOrder(() => writeUnsaved(keys.filter((key) => unsaved.has(key) && !values.has(key))))

function keep(key: string): void {
  unsaved.add(key)
  if (ownerEntries.includes(key)) noteOwner()
  // Whoever has to know of a failure waits for `saved()`; the next write tries again.
  saved().catch(() => undefined)
}

let last = Promise.resolve()
function inOrder(job: () => Promise<void>): Promise<void> {
  last = last.then(job, job)
  return last
}

/** What was set at one go (a token and its refresh token) is written at one go. */
async function writeUnsaved(keys: string[]): Promise<void> {
  if (keys.length === 0) return
  const changes = keys.map((key) => [key, values.get(key)] as const)
  await write(
    'entries',
    changes.map(([key, value]) => [key, value === undefined ? undefined : { bytes: new TextEncoder().encode(value) }]),
  )
  for (const [key, value] of changes) if (values.get(key) === value) unsaved.delete(key)
  tellOtherPages?.(changes.map(([key]) => key))
}

let tellOtherPages: ((keys: string[]) => void) | undefined

/** What is to be kept of a session that another page has ended, while all of it is still there. */
export const endedElsewhere = socket<() => unknown>(() => undefined)

/** Another page of the app has written these entries: what the device holds now counts here too. */
async function takeOver(keys: string[]): Promise<void> {
  const contents = await Promise.all(keys.map((key) => read('entries', key)))
  const writeInto = (entries: Map<string, string>) =>
    keys.forEach((key, index) => {
      const content = contents[index]
      if (unsaved.has(key)) return
      if (content) entries.set(key, new TextDecoder().decode(content.bytes))
      else entries.delete(key)
    })
  const now = new Map(values)
  writeInto(now)
  const isOver = shown !== undefined && shown !== owner(now)
  if (isOver) await endedElsewhere()
  writeInto(values)
  // The screen still shows, and would still save, what belonged to the session that has ended there.
  if (!isOver) return
  noteOwner()
  restartApp()
}

/** Reads again what another page may just have written. */
export const catchUp = (keys: string[]): Promise<void> => inOrder(() => takeOver(keys))

const ownerEntries = ['token', 'account', 'delegatee_data']

/** Whose data the session works on; undefined without one. */
const owner = (entries = values) =>
  entries.has('token') ? `${entries.get('account')} ${entries.get('delegatee_data')}` : undefined

/** Somebody has logged in on another page of the app, while this one waits at the login. */
export const isOpenElsewhere = (): boolean => shown === undefined && owner() !== undefined

function noteOwner(): void {
  if (owner() === shown) return
  shown = owner()
  changeSession()
}

/** What isn't a list takes no list's place: an answer without one leaves the last in use. */
export function saveJSONInLocalStorage(value: unknown, key: string): void {
  if (!Array.isArray(value) && keyValues.getItem(key)?.startsWith('[')) return
  // An absent value is kept as "undefined", which reads back as the reader's default.
  keyValues.setItem(key, String(JSON.stringify(value)))
}

/** The default on a missing or unreadable entry, and where that is a list, on whatever is none. */
export function getJSONFromLocalStorage<T>(key: string, byDefault?: T): T {
  const text = keyValues.getItem(key)
  try {
    const value = text === null ? byDefault : JSON.parse(text)
    return Array.isArray(byDefault) && !Array.isArray(value) ? byDefault : value
  } catch {
    return byDefault as T
  }
}

export const getStringFromLocalstorage = (key: string): string | null => keyValues.getItem(key)

/** As the service compares it with its own clock: in UTC. */
export function syncDate(date: Date): string {
  const { year, month, day, hour, min, sec } = getGMTDateObj(date)
  return `${year}-${month}-${day} ${hour}:${min}:${sec}`
}

/** Until when the phone knows of all changes. */
export const saveLastSyncDate = (date = serverTime()): void => keyValues.setItem('last_sync_at', syncDate(date))
