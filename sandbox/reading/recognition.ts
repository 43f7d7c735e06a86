import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'
import type { Page, Worker } from 'tesseract.js'

let worker: Promise<Worker> | undefined

/** Reads the text of a picture; nothing for what is no picture. The reader is loaded when it is first needed. */
export async function recognized(picture: Buffer): Promise<Page | undefined> {
  worker ??= startWorker()
  const reader = await worker
  try {
    return (await reader.recognize(picture, {}, { text: true, blocks: true })).data
  } catch {
    return undefined
  }
}

async function startWorker(): Promise<Worker> {
  const { createWorker, PSM } = await import('tesseract.js')
  const data = dirname(createRequire(import.meta.url).resolve('@tesseract.js-data/spa/package.json'))
  // Its letters are those of all languages of the sample. Without a handler an unreadable picture ends the server.
  const options = { langPath: join(data, '4.0.0_best_int'), cacheMethod: 'none', errorHandler: () => undefined }
  const started = await createWorker('spa', 1, options)
  // A receipt is one column; its lines reach from edge to edge.
  await started.setParameters({ tessedit_pageseg_mode: PSM.SINGLE_COLUMN, user_defined_dpi: '300' })
  // It waits for pictures, but keeps no server alive.
  ;(started as unknown as { worker: { unref(): void } }).worker.unref()
  return started
}
