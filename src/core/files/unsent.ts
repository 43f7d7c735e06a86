import { findCopy, keepCopy } from '../../platform/kept_copies'
import { logError } from '../logging'
import type { Expense } from '../records/expense'
import { keyValues } from '../storage'

const fileNameOf = (path: string) => path.slice(path.lastIndexOf('/') + 1)

/** The pictures that the server lacks. */
const picturesOf = ({ local_path, images, remote_path }: Expense): string[] =>
  remote_path ? [] : [local_path, ...(images ?? []).map((page) => page.local_path)].flatMap((path) => path ?? [])

/**
 * What the server doesn't have yet can't be fetched again: on a phone it has a second copy, and so has the list that tells
 * whose it is. Without that copy its user can go on all the same.
 */
export async function keepUnsent(path: string, data: unknown): Promise<void> {
  const [, list] = /\/(tickets|sent-expenses)$/.exec(path) ?? []
  if (!list || !Array.isArray(data)) return
  const unsent = list === 'tickets' ? (data as Expense[]).filter(({ unsync }) => unsync) : data
  const pictures = new Set(list === 'tickets' ? (unsent as Expense[]).flatMap(picturesOf).map(fileNameOf) : [])
  try {
    await keepCopy(['entries', 'accounts'], keyValues.getItem('accounts') ?? undefined)
    await keepCopy(['files', `${path}.json`], unsent.length > 0 ? JSON.stringify(unsent) : undefined, [...pictures])
  } catch (error) {
    logError(error, 'SECOND_COPY_ERROR')
  }
}

/** The same, for a list that is lost or can no longer be read. Whatever keeps the copy from being read, its user goes on without. */
export async function findUnsent(path: string): Promise<{ _id: string }[]> {
  try {
    const copy = await findCopy(['files', `${path}.json`])
    return copy ? JSON.parse(new TextDecoder().decode(copy.bytes)) : []
  } catch (error) {
    logError(error, 'SECOND_COPY_ERROR')
    return []
  }
}
