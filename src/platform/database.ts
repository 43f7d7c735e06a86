import { change, hasKey, loadCopies, result, storeOf, withDatabase } from './opened_database'
import { inTurn } from './other_pages'
import { isPhone } from './phone'
import { type Content, type Sealed, seal, unseal } from './sealed'
import type { Place } from './second_copy'

/**
 * Everything the app keeps, in one database. Each record is encrypted with a key that lies in the phone's key store, or
 * that the browser made and never hands out. A write is one durable transaction: whenever the app is killed, it has
 * happened or it has not.
 */

type Room = Place[0]

export { hasKey }

export const read = (room: Room, name: string): Promise<Content | undefined> =>
  withDatabase(async ({ database, key }) => {
    const sealed = await result<Sealed | undefined>(storeOf(database, room).get(name))
    return sealed && unseal(key, sealed)
  })

export const has = (room: Room, name: string): Promise<boolean> =>
  withDatabase(async ({ database }) => (await result(storeOf(database, room).count(name))) > 0)

/** The names of a room's records. */
export const namesIn = (room: Room): Promise<string[]> =>
  withDatabase(async ({ database }) => (await result(storeOf(database, room).getAllKeys())).map(String))

/** All records of a room but those that can no longer be read. */
export const readAll = (room: Room): Promise<[name: string, content: Content][]> =>
  withDatabase(async ({ database, key }) => {
    const store = storeOf(database, room)
    const [names, records] = await Promise.all([result(store.getAllKeys()), result<Sealed[]>(store.getAll())])
    const contents = await Promise.all(records.map((sealed) => unseal(key, sealed).catch(() => undefined)))
    return contents.flatMap((content, index) => (content ? [[String(names[index]), content]] : []))
  })

/** Writes records, and removes those without content, all together or none. */
export const write = (room: Room, changes: [name: string, content: Content | undefined][]): Promise<void> =>
  withDatabase(async ({ database, key }) => {
    const sealed = await Promise.all(changes.map(([, content]) => content && seal(key, content)))
    await change(database, room, (store) => {
      changes.forEach(([name], index) => {
        if (sealed[index]) store.put(sealed[index], name)
        else store.delete(name)
      })
    })
  })

/**
 * All records whose names fit, as they stood at one moment: none that moves from one to another is missed. Rejects when one
 * of them can't be read.
 */
export const readTogether = (room: Room, isWanted: (name: string) => boolean): Promise<Content[]> =>
  withDatabase(async ({ database, key }) => {
    const store = storeOf(database, room)
    const names = (await result(store.getAllKeys())).map(String)
    const records = await Promise.all(names.filter(isWanted).map((name) => result<Sealed>(store.get(name))))
    return Promise.all(records.map((sealed) => unseal(key, sealed)))
  })

/** Keeps what is left of a record that can no longer be read under another name. */
export const setAside = (room: Room, name: string, as: string): Promise<void> =>
  withDatabase(async ({ database }) => {
    const sealed = await result(storeOf(database, room).get(name)).catch(() => undefined)
    await change(database, room, (store) => {
      if (sealed) store.put(sealed, as)
      store.delete(name)
    })
  })

const copied = new Map<string, string>()

/**
 * Keeps what nobody else has of a record a second time, with the pictures that it names; without `text` there is no such
 * thing any more. Whoever writes the record calls this first: so the copy is never the older one. A browser has no place
 * for it.
 */
export async function keepCopy(place: Place, text?: string, files: string[] = []): Promise<void> {
  if (!isPhone) return
  const name = place.join('/')
  const now = JSON.stringify([text, files])
  const { replaceCopy } = await loadCopies()
  // Two lists that are written at once bring the same record along.
  await inTurn('copy', async () => {
    if (copied.get(name) === now) return
    // Until it is written, nobody knows what is there.
    copied.delete(name)
    await withDatabase(async ({ database, key }) => {
      const record = text === undefined ? undefined : await seal(key, { bytes: new TextEncoder().encode(text) })
      await replaceCopy(place, record, files, (file) => result(storeOf(database, 'files').get(file)))
    })
    copied.set(name, now)
  })
}
