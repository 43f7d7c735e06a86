import { ocr } from '../core/receipt_reading'

/** What the app has read from the picture of the receipt. */
export const readValue = <T>(path: string): T | undefined => ocr.getDataProperty<T>(path) ?? undefined
