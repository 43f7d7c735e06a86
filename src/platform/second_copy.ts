import type { Encoding } from '@capacitor/filesystem'
import { fromBase64, inBase64, ownFolder, phoneFiles } from './phone'
import type { Sealed } from './sealed'

/**
 * A phone may empty what its web views keep: when it is full, or when nobody has used the app for long. So what nobody
 * else has lies a second time in the phone's own files, as encrypted as in the database. Each record has a folder there,
 * with the files that belong to it.
 */

/** Where something lies in the database. */
export type Place = [room: 'entries' | 'files', name: string]

const root = 'unsent'
const at = (path: string) => ({ path, directory: ownFolder })
const encoding = 'utf8' as Encoding.UTF8

/** Phones cut long names, and read some characters in their own way. */
async function pathOf(place: Place): Promise<string> {
  const digest = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(place.join('/')))
  return Array.from(new Uint8Array(digest), (byte) => byte.toString(16).padStart(2, '0')).join('')
}

async function namesIn(folder: string): Promise<string[]> {
  // It may be there already; if not, the next call fails.
  await phoneFiles.mkdir({ ...at(folder), recursive: true }).catch(() => undefined)
  return (await phoneFiles.readdir(at(folder))).files.map(({ name }) => name)
}

/** Of a file that may not be whole yet. */
const ending = '.new'

/** Whenever the app is closed, the file is there as it was or as it is now. */
async function write(path: string, place: Place, { iv, type, bytes }: Sealed, isThere: boolean): Promise<void> {
  const [start, content] = await Promise.all([iv, bytes].map((part) => inBase64(new Blob([part]))))
  const data = JSON.stringify({ place, type, iv: start, bytes: content })
  await phoneFiles.writeFile({ ...at(path + ending), encoding, data })
  if (isThere) await phoneFiles.deleteFile(at(path))
  await phoneFiles.rename({ from: path + ending, to: path, directory: ownFolder, toDirectory: ownFolder })
}

/**
 * Replaces the copy of a record; without one there is nothing left to keep. Its files don't change: those that are there
 * stay as they are.
 */
export async function replaceCopy(
  place: Place,
  record: Sealed | undefined,
  files: string[],
  readFile: (name: string) => Promise<Sealed | undefined>,
): Promise<void> {
  const folder = await pathOf(place)
  const before = await namesIn(`${root}/${folder}`)
  const kept = record ? [folder] : []
  for (const name of files) {
    const path = await pathOf(['files', name])
    kept.push(path)
    const file = before.includes(path) ? undefined : await readFile(name)
    if (file) await write(`${root}/${folder}/${path}`, ['files', name], file, false)
  }
  if (record) await write(`${root}/${folder}/${folder}`, place, record, before.includes(folder))
  for (const path of before.filter((name) => !kept.includes(name)))
    await phoneFiles.deleteFile(at(`${root}/${folder}/${path}`))
}

export async function* readCopies(): AsyncGenerator<[Place, Sealed]> {
  for (const folder of await namesIn(root)) {
    const names = await namesIn(`${root}/${folder}`)
    for (const name of names) {
      // The one before is still there.
      if (name.endsWith(ending) && names.includes(name.slice(0, -ending.length))) continue
      const copy = await readOne(`${root}/${folder}/${name}`)
      if (copy) yield copy
    }
  }
}

/** The copy of one record, or of a file that belongs to one. */
export async function readCopy(place: Place): Promise<Sealed | undefined> {
  const path = await pathOf(place)
  for (const folder of await namesIn(root)) {
    const names = await namesIn(`${root}/${folder}`)
    const name = [path, path + ending].find((one) => names.includes(one))
    const copy = name && (await readOne(`${root}/${folder}/${name}`))
    if (copy) return copy[1]
  }
  return undefined
}

/** Nothing where the file is not whole. */
async function readOne(path: string): Promise<[Place, Sealed] | undefined> {
  const { data } = await phoneFiles.readFile({ ...at(path), encoding })
  try {
    const { place, type, iv, bytes } = JSON.parse(String(data))
    return [place, { type, iv: fromBase64(iv), bytes: fromBase64(bytes) }]
  } catch {
    return undefined
  }
}
