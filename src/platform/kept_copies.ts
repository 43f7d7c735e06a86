import { loadCopies, result, storeOf, withDatabase } from './opened_database'
import { inTurn } from './other_pages'
import { isPhone } from './phone'
import { type Content, seal, unseal } from './sealed'
import type { Place } from './second_copy'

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
  await withCopies(async ({ database, key }) => {
    if (copied.get(name) === now) return
    // Until it is written, nobody knows what is there.
    copied.delete(name)
    const record = text === undefined ? undefined : await seal(key, { bytes: new TextEncoder().encode(text) })
    await replaceCopy(place, record, files, (file) => result(storeOf(database, 'files').get(file)))
    copied.set(name, now)
  })
}

/** A database that opens anew looks at the copies itself: nobody may keep them from it meanwhile. */
const withCopies: typeof withDatabase = (job) => withDatabase((opened) => inTurn('copy', () => job(opened)))

/** What `keepCopy` keeps of a record, or of a picture that belongs to one: for whoever can't read the record itself. */
export async function findCopy(place: Place): Promise<Content | undefined> {
  if (!isPhone) return undefined
  const { readCopy } = await loadCopies()
  return withCopies(async ({ key }) => {
    const sealed = await readCopy(place)
    return sealed && unseal(key, sealed)
  })
}
