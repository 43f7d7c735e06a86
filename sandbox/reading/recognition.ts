import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'
import type { Page, PSM, Worker } from 'tesseract.js'

let worker: Promise<Worker> | undefined
let last: Promise<unknown> = Promise.resolve()

/** Reads the text of a picture; nothing for what is no picture. The reader is loaded when it is first needed. */
export function recognized(picture: Buffer): Promise<Page | undefined> {
  worker ??= startWorker()
  const reading = Promise.all([worker, last]).then(([reader]) => read(reader, picture))
  last = reading.catch(() => undefined)
  return reading
}

/**
 * A clean receipt reads best as a column. On a photograph its right edge, where the amounts stand, may go missing that
 * way; as one block it is there.
 */
async function read(reader: Worker, picture: Buffer): Promise<Page | undefined> {
  const { SINGLE_COLUMN, SINGLE_BLOCK } = (await import('tesseract.js')).PSM
  const readAs = async (mode: PSM) => {
    await reader.setParameters({ tessedit_pageseg_mode: mode, user_defined_dpi: '300' })
    return (await reader.recognize(picture, {}, { text: true, blocks: true })).data
  }
  const digitsIn = ({ text }: Page) => text.replace(/\D/g, '').length
  try {
    const column = await readAs(SINGLE_COLUMN)
    const block = await readAs(SINGLE_BLOCK)
    return digitsIn(block) > digitsIn(column) * 1.1 ? block : column
  } catch {
    return undefined
  }
}

async function startWorker(): Promise<Worker> {
  const { createWorker } = await import('tesseract.js')
  const data = dirname(createRequire(import.meta.url).resolve('@tesseract.js-data/spa/package.json'))
  // Its letters are those of all languages of the sample. Without a handler an unreadable picture ends the server.
  const options = { langPath: join(data, '4.0.0_best_int'), cacheMethod: 'none', errorHandler: () => undefined }
  const started = await createWorker('spa', 1, options)
  // It waits for pictures, but keeps no server alive.
  ;(started as unknown as { worker: { unref(): void } }).worker.unref()
  return started
}
