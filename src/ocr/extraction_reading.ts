import { activeEnvironment } from '../core/config/global'
import { logError } from '../core/logging'
import { ocr, type Reading } from '../core/receipt_reading'
import { failureOf } from '../core/requests/answers'
import { askExtractionService } from '../core/requests/extraction_service'
import { sessionAtWork } from '../core/session_at_work'
import { filterDextanoFieldsByCustomFields, getDextanoMapFields, getDextanoMapFieldsStorage } from './field_map'
import { mergeExternalOutputs } from './merge_outputs'
import { processOCRData } from './process_reading'
import { readQrCode } from './qr_code'
import type { ConfirmedPicture } from './read_receipt'
import { type Annotation, sendOCRRequest } from './recognition'

interface Extraction {
  ocr?: Annotation[] | null
  /** The fields that the service has found. */
  dextano?: Record<string, unknown> | null
  /** Where it keeps the picture, and each page. */
  resource?: string | null
  images?: string[] | null
}

/** A list of nothing, or a record of empty fields, says no more than an empty text. */
const isBlank = (value: unknown): boolean =>
  value == null || value === '' || (typeof value === 'object' && Object.values(value).every(isBlank))

/** Has the service read a picture, beside its QR code. False when it can't, or finds nothing: then the phone does it alone. */
export async function handleDextano(reading: Reading, { picture, pages, saved }: ConfirmedPicture): Promise<boolean> {
  const session = sessionAtWork()
  const qrCode = readQrCode(picture)
  let answer: Extraction
  try {
    if (!getDextanoMapFieldsStorage()) await getDextanoMapFields()
    answer = (await uploadToDextano(picture, pages, session)) ?? {}
  } catch (error) {
    logError(error, 'DEXTANO_ERROR')
    return false
  }
  const { dextano } = answer
  const letters = answer.ocr?.[0]
  if (isBlank(letters) && isBlank(dextano)) return false
  const annotation = isBlank(letters) ? await lettersOf(picture, pages) : letters
  await saved.catch(() => undefined)
  if (!(await ocr.goesOn(reading))) return true

  const resource = answer.resource ?? ''
  const kept = (answer.images ?? []).map((uri) => ({ remote_path: uri, remote_uri: uri }))
  const data = {
    annotation,
    remote_path: resource.replace('/storage', ''),
    remote_uri: resource,
    images: kept,
  }
  try {
    await processOCRData(reading, { data })
  } catch (error) {
    logError(error, 'PROCESSING_OCR_FAIL')
  }
  const qr = await qrCode
  if (!(await ocr.goesOn(reading))) return true
  mergeExternalOutputs({ dextano, ocr: { ...ocr.getData() }, qr })
  const local = ocr.getDataProperty('images') ?? []
  const stored = local.map(({ local_path }, page) => ({ local_path, ...kept[page] }))
  ocr.setDataProperty('dextano_images', stored)
  return true
}

/** For fields that have come without the text that they stand in. */
async function lettersOf(picture: string, pages: readonly string[]): Promise<Annotation | undefined> {
  try {
    return (await sendOCRRequest(picture, pages)).data?.annotation
  } catch (error) {
    logError(error, 'PROCESSING_OCR_FAIL')
    return undefined
  }
}

async function uploadToDextano(
  picture: string,
  pages: readonly string[],
  session: AbortSignal,
): Promise<Extraction | null> {
  const body = {
    raw: true,
    fields: filterDextanoFieldsByCustomFields(),
    input: picture,
    ...(pages.length > 1 ? { images: pages } : {}),
  }
  const upload = () => {
    // By now the phone may be in the hands of somebody else, in whose name it would be sent.
    session.throwIfAborted()
    return askExtractionService<Extraction | null>(
      'dextano_token',
      'POST',
      'uploadEngineDextano',
      body,
      activeEnvironment().ocr_timeout,
    )
  }
  try {
    return await upload()
  } catch (error) {
    if (![401, 502].includes(failureOf(error).status ?? 0)) throw error
    return upload()
  }
}
