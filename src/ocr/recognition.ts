import { activeEnvironment, apiPath } from '../core/config/global'
import { getActiveCompanyId, getCurrentUser } from '../core/current_user'
import { b64toBlob } from '../core/files/binary_files'
import type { ExpenseImage } from '../core/records/expense'
import { apiProvider } from '../core/requests/api_provider'

export interface Corners {
  vertices: { x?: number; y?: number }[]
}

/** A text with its place in the picture. */
interface TextAnnotation {
  description: string
  /** The language, only with the first one: that is the whole text, the others are its words. */
  locale?: string
  boundingPoly?: Corners
}

interface RecognizedWord {
  boundingBox?: Corners
  symbols: { text: string }[]
}

interface RecognizedPage {
  property?: { detectedLanguages?: { languageCode?: string }[] }
  blocks?: { paragraphs: { words: RecognizedWord[] }[] }[]
}

/** The letters that the service has recognized in a picture. */
export interface Annotation {
  textAnnotations?: TextAnnotation[]
  fullTextAnnotation?: { pages: RecognizedPage[] }
}

export interface VisionResponse {
  data?: {
    /** Empty when there is nothing to read. */
    annotation?: Annotation
    /** Where the service keeps the picture: the expense that follows names it. */
    remote_path?: string
    remote_uri?: string
    images?: ExpenseImage[]
  }
}

const fromDataUrl = (url: string): Blob => {
  const [, type, data] = url.match(/^data:([^;]*);base64,(.*)$/s) ?? []
  return b64toBlob(data ?? '', type)
}

/** Both as data URLs. Of several pages `picture` shows them all, one below the other. */
export function sendOCRRequest(picture: string, pages: readonly string[]): Promise<VisionResponse> {
  const form = new FormData()
  form.append('ticket', fromDataUrl(picture))
  const [user, company] = [getCurrentUser()?.id ?? 0, getActiveCompanyId()]
  if (user > 0) form.append('user_id', String(user))
  if (company > 0) form.append('company_id', String(company))
  for (const [index, page] of pages.entries()) form.append(`ticket_${index}`, fromDataUrl(page))
  form.append('num_images', String(pages.length))
  return apiProvider.sendRequest('POST', apiPath('ocr_get_text'), {}, form, activeEnvironment().ocr_timeout)
}
