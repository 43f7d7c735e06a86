import { type Divided, partName, type Room } from './database'
import { change, result, storeOf, withDatabase } from './opened_database'
import { type Content, type Sealed, seal, unseal } from './sealed'

export const isPart = (name: string): boolean => name.includes('.json/')

/**
 * Replaces a file by its parts: the contents of new ones, and the ids of those that stay. `gone` no longer belong to it. All
 * of that happens, or nothing.
 */
export function writeParts(file: string, parts: (string | Content)[], gone: string[]): Promise<void> {
  const ids = parts.map((part) => (typeof part === 'string' ? part : crypto.randomUUID()))
  return withDatabase(async ({ database, key }) => {
    const sealed = await Promise.all(parts.map((part) => (typeof part === 'string' ? undefined : seal(key, part))))
    await change(database, 'files', (store) => {
      // Also what a version of the app has left that knows no parts.
      if (sealed.every(Boolean)) store.delete(IDBKeyRange.bound(`${file}/`, `${file}0`))
      for (const id of gone) store.delete(partName(file, id))
      if (sealed.length === 1 && sealed[0]) return store.put(sealed[0], file)
      for (const [index, part] of sealed.entries()) if (part) store.put(part, partName(file, ids[index]!))
      store.put({ parts: ids } satisfies Divided, file)
    })
  })
}

/** Keeps what is left of a record that can no longer be read under another name. */
export const setAside = (room: Room, name: string, as: string): Promise<void> =>
  withDatabase(async ({ database }) => {
    const sealed = await result(storeOf(database, room).get(name)).catch(() => undefined)
    await change(database, room, (store) => {
      if (sealed) store.put(sealed, as)
      store.delete(name)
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
    const records = await Promise.all(names.filter(isWanted).map((name) => result<Sealed | Divided>(store.get(name))))
    return Promise.all(records.flatMap((record) => ('parts' in record ? [] : unseal(key, record))))
  })
