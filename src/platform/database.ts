import { change, hasKey, result, storeOf, withDatabase } from './opened_database'
import { type Content, isUnreadable, type Sealed, seal, unseal } from './sealed'
import type { Place } from './second_copy'

/**
 * Everything the app keeps, in one database. Each record is encrypted with a key that lies in the phone's key store, or
 * that the browser made and never hands out. A write is one durable transaction: whenever the app is killed, it has
 * happened or it has not.
 */

export type Room = Place[0]

export { hasKey }

export const read = (room: Room, name: string): Promise<Content | undefined> =>
  withDatabase(async ({ database, key }) => {
    const sealed = await result<Sealed | undefined>(storeOf(database, room).get(name))
    return sealed && unseal(key, sealed)
  })

export const has = (room: Room, name: string): Promise<boolean> =>
  withDatabase(async ({ database }) => (await result(storeOf(database, room).count(name))) > 0)

/** The names of a room's records, or of those in one of its folders. */
export const namesIn = (room: Room, folder?: string): Promise<string[]> => {
  // "0" follows "/".
  const range = folder === undefined ? undefined : IDBKeyRange.bound(`${folder}/`, `${folder}0`, false, true)
  return withDatabase(async ({ database }) => (await result(storeOf(database, room).getAllKeys(range))).map(String))
}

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
 * Stands in the place of a long file, and names the records that hold its parts, in their order. It isn't encrypted: so an
 * older version of the app, still open on another page, can't take it for a list and write over it.
 */
export interface Divided {
  parts: string[]
}

export const partName = (file: string, id: string): string => `${file}/${id}`

/** A part is never changed, only replaced by others: as long as its id is there, so is what was read of it before. */
export interface PartOfFile {
  id: string
  /** The file is one record, which has an id too. */
  isWhole?: boolean
  /** Absent when it is known, or can no longer be read. */
  content?: Content
  isDamaged?: boolean
}

/** The parts of a file, with the contents of those that aren't known yet; nothing where there is no such file. */
export const readParts = (file: string, isKnown: (id: string) => boolean): Promise<PartOfFile[] | undefined> =>
  withDatabase(async ({ database, key }) => {
    const store = storeOf(database, 'files')
    const open = async (id: string, record: Sealed | undefined | Promise<Sealed | undefined>): Promise<PartOfFile> => {
      try {
        const sealed = await record
        return sealed ? { id, content: await unseal(key, sealed) } : { id, isDamaged: true }
      } catch (error) {
        if (isUnreadable(error)) return { id, isDamaged: true }
        throw error
      }
    }
    const record = await result<Sealed | Divided | undefined>(store.get(file))
    if (!record) return undefined
    if ('parts' in record)
      return Promise.all(
        record.parts.map((id) => (isKnown(id) ? { id } : open(id, result(store.get(partName(file, id)))))),
      )
    const id = String(record.iv)
    return [{ isWhole: true, ...(isKnown(id) ? { id } : await open(id, record)) }]
  })
