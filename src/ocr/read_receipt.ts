import { logError } from '../core/logging'
import { ocr, type Reading } from '../core/receipt_reading'
import { isDextanoActive } from '../core/requests/extraction_service'
import { handleDextano } from './extraction_reading'
import { processOCRData } from './process_reading'
import { sendOCRRequest } from './recognition'

/** A picture that its user has confirmed, and its pages; all are data URLs. */
export interface ConfirmedPicture {
  /** Of several pages it shows them all, one below the other. */
  picture: string
  pages: readonly string[]
  /** Settles when the pages lie on the phone and the receipt at hand names them. */
  saved: Promise<unknown>
}

/**
 * Reads a picture for the receipt at hand. Resolves when nothing more is to come, whatever has failed on the way, and
 * never rejects. Writes nothing once another receipt has taken this one's place.
 */
export async function readReceipt(reading: Reading, confirmed: ConfirmedPicture): Promise<void> {
  try {
    // Its session can have ended while the pages were drawn.
    if (!(await ocr.goesOn(reading))) return
    const isRead = isDextanoActive() && (await handleDextano(reading, confirmed))
    if (!isRead && (await ocr.goesOn(reading))) await sendImageToAPIAndProcessOCR(reading, confirmed)
  } catch (error) {
    logError(error, 'PROCESSING_OCR_FAIL')
  }
  ocr.endReading(reading)
}

/** The service recognizes the letters, the phone makes sense of them. */
async function sendImageToAPIAndProcessOCR(reading: Reading, { picture, pages, saved }: ConfirmedPicture) {
  const [answer] = await Promise.all([sendOCRRequest(picture, pages), saved.catch(() => undefined)])
  if (await ocr.goesOn(reading)) await processOCRData(reading, answer)
}
