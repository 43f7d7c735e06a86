import { file_manager } from '../../core/files/file_manager'
import { logError } from '../../core/logging'
import type { Expense } from '../../core/records/expense'

/** The files of an expense's picture, page by page. */
export function pagesOf({ local_path, images }: Pick<Expense, 'local_path' | 'images'>): string[] {
  const pages = (images ?? []).flatMap((page) => page.local_path ?? [])
  return pages.length > 1 ? pages : local_path ? [local_path] : []
}

export const pictureName = (path: string): string => path.slice(path.lastIndexOf('/') + 1)

/** An expense doesn't go out without its receipt, nor without one of its pages. */
export class PictureMissing extends Error {
  override name = 'PictureMissing'
}

async function readPicture(path: string): Promise<Blob> {
  try {
    const picture = await file_manager.readFile(pictureName(path))
    return picture.slice(0, picture.size, 'image/jpeg')
  } catch (error) {
    logError(error, 'SYNCHRONYZE_FILE_NOT_FOUND')
    throw new PictureMissing('A picture of the expense can not be read')
  }
}

/** Whether the server lacks the expense's picture, which then travels with the record. */
export const hasNewPicture = ({ local_path, remote_path }: Expense): boolean => Boolean(local_path && !remote_path)

/** A record and its pictures as a form; a change travels as a POST that says it is a PUT. */
export async function formOf(record: Partial<Expense>, method: string): Promise<{ form: FormData; pages: number }> {
  const pictures = await Promise.all(pagesOf(record).map(readPicture))
  const form = new FormData()
  if (method === 'PUT') form.append('_method', method)
  for (const [name, value] of Object.entries(record)) {
    if (['alerts', 'images', 'remote_path', 'remote_uri'].includes(name) || value === undefined) continue
    form.append(name, value === null ? '' : typeof value === 'object' ? JSON.stringify(value) : String(value))
  }
  if (pictures.length > 1) {
    for (const [page, picture] of pictures.entries()) form.append(`ticket_${page}`, picture)
    form.append('num_images', String(pictures.length))
  } else {
    form.append('ticket', pictures[0]!)
  }
  return { form, pages: pictures.length }
}
