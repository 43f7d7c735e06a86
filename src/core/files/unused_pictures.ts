import { namesIn } from '../../platform/database'
import { isPart, readTogether } from '../../platform/divided_files'
import { unlessHeld } from '../../platform/other_pages'
import { inSlices } from '../../platform/slices'
import { logError } from '../logging'
import { deleteLocalImage } from './binary_files'
import { isOpened } from './file_access'

/** Of photographed receipts; their pages and their document share it. */
const receiptName = /zelvanto_-?\d+_-?\d+_\d+/g

const isList = (name: string) => name.endsWith('.json') || isPart(name)

/**
 * Deletes the photos of receipts that nothing on this phone names: they came to nothing, or their expense has gone. Whatever
 * mentions one keeps it, in any list of any account. So does every open page of the app that has taken or shown it, as
 * somebody may be entering it there. When a list is damaged, nobody knows which photos it has named: all stay.
 */
export async function deleteUnusedPictures(): Promise<void> {
  if (!isOpened()) return
  try {
    const names = await namesIn('files')
    const pictures = names.filter((name) => name.endsWith('.jpg') && name.search(receiptName) === 0)
    if (pictures.length === 0 || names.some((name) => name.includes('.json.damaged.'))) return
    const lists = await readTogether('files', isList)
    const decoder = new TextDecoder('latin1')
    const named = await inSlices(lists, ({ bytes }) => decoder.decode(bytes).match(receiptName) ?? [])
    const inUse = new Set(named.flat())
    const unused = pictures.filter((name) => !inUse.has(name.match(receiptName)![0]))
    for (const name of unused) await unlessHeld(name, () => deleteLocalImage(name))
  } catch (error) {
    logError(error, 'DELETING_PICTURE_ERROR')
  }
}
