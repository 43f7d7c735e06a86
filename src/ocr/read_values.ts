import { notBuilt } from '../core/registry'

/** What the app has read from the picture of the receipt. */
export const readValue = <T>(_path: string): T | undefined => notBuilt('ocr.getDataProperty', undefined)
