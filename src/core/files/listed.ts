import { file_manager } from './file_manager'

interface Reading {
  version: string
  records: Promise<unknown[] | undefined>
}

const last = new Map<string, Reading>()

/**
 * All records in a file, to be looked at only; nothing where the phone has no such file. Thousands take an old phone long
 * to read: as long as the list doesn't change, who asks next gets the same records.
 */
export function findListed<T>(name: string): Promise<T[] | undefined> {
  const version = file_manager.versionOf(name)
  const known = last.get(name)
  if (known?.version === version) return known.records as Promise<T[] | undefined>
  const records = file_manager.findJSONInFile<T[]>(name)
  last.set(name, { version, records })
  // Who asks after a failure tries again.
  records.catch(() => {
    if (last.get(name)?.records === records) last.delete(name)
  })
  return records
}

export const listed = async <T>(name: string): Promise<T[]> => (await findListed<T>(name)) ?? []
