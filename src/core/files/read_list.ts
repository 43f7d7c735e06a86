import { file_manager } from './file_manager'
import { freeze } from './parts'

/** The list in a file; empty as long as there is no file. */
export const readList = async <T>(name: string): Promise<T[]> => (await file_manager.findJSONInFile<T[]>(name)) ?? []

interface Reading {
  version: string
  records: Promise<unknown[]>
}

const last = new Map<string, Reading>()

/**
 * All records in a file, to be looked at only. Thousands take an old phone long to read: as long as the list doesn't change,
 * who asks next gets the same records. Of what another page has just changed, they can be the ones before: whoever sends or
 * deletes something asks for `readList`.
 */
export function readSharedList<T>(name: string): Promise<T[]> {
  const version = file_manager.versionOf(name)
  const known = last.get(name)
  if (known?.version === version) return known.records as Promise<T[]>
  const records = readList<T>(name).then(freeze)
  last.set(name, { version, records })
  // Who asks after a failure tries again.
  records.catch(() => {
    if (last.get(name)?.records === records) last.delete(name)
  })
  return records
}
