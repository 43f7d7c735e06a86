import { activeEnvironment } from '../core/config/global'
import { logError } from '../core/logging'
import { ocr, type Reading } from '../core/receipt_reading'
import type { ExpenseImage } from '../core/records/expense'
import { failureOf } from '../core/requests/answers'
import { askExtractionService } from '../core/requests/extraction_service'
import { filterDextanoFieldsByCustomFields, getDextanoMapFields, getDextanoMapFieldsStorage } from './field_map'
import { mergeExternalOutputs } from './merge_outputs'
import { processOCRData } from './process_reading'
import { readQrCode } from './qr_code'
import type { ConfirmedPicture } from './read_receipt'
import type { Annotation } from './recognition'

interface Extraction {
  ocr?: Annotation[]
  /** The fields that the service has found. */
  dextano?: Record<string, unknown>
  /** Where it keeps the picture, and each page. */
  resource?: string
  images?: string[]
}

/** Has the service read a picture, beside its QR code. False when it can't: then the phone does it alone. */
export async function handleDextano(reading: Reading, { picture, pages, saved }: ConfirmedPicture): Promise<boolean> {
  const qrCode = readQrCode(picture)
  let answer: Extraction
  try {
    if (!getDextanoMapFieldsStorage()) await getDextanoMapFields()
    answer = await uploadToDextano(picture, pages)
  } catch (error) {
    logError(error, 'DEXTANO_ERROR')
    return false
  }
  await saved.catch(() => undefined)
  if (!ocr.isCurrent(reading)) return true

  const { dextano = {}, resource = '', images = [] } = answer
  const kept = images.map((uri) => ({ remote_path: uri, remote_uri: uri }))
  const data = {
    annotation: answer.ocr?.[0],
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
  if (!ocr.isCurrent(reading)) return true
  mergeExternalOutputs({ dextano, ocr: { ...ocr.getData() }, qr })
  const local = ocr.getDataProperty<ExpenseImage[]>('images') ?? []
  const stored = local.map(({ local_path }, page) => ({ local_path, ...kept[page] }))
  ocr.setDataProperty('dextano_images', stored)
  return true
}

async function uploadToDextano(picture: string, pages: readonly string[]): Promise<Extraction> {
  const body = {
    raw: true,
    fields: filterDextanoFieldsByCustomFields(),
    input: picture,
    ...(pages.length > 1 ? { images: pages } : {}),
  }
  const upload = () =>
    askExtractionService<Extraction>(
      'dextano_token',
      'POST',
      'uploadEngineDextano',
      body,
      activeEnvironment().ocr_timeout,
    )
  try {
    return await upload()
  } catch (error) {
    if (![401, 502].includes(failureOf(error).status ?? 0)) throw error
    return upload()
  }
}
