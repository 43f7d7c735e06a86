import { isEmpty } from 'lodash-es'
import { logError } from '../core/logging'
import { modules } from '../core/registry'
import { askExtractionService, isDextanoActive } from '../core/requests/extraction_service'
import { getJSONFromLocalStorage, saveJSONInLocalStorage } from '../core/storage'

export type Source = 'dextano' | 'ocr' | 'qr'

/** Which fields the service offers, each by its path, and how much each source counts for it. */
export type ExtractionFieldMap = Record<
  string,
  { field: string; mapFieldTo?: string; weights?: Partial<Record<Source, number>> }
>

const entry = 'dextano_default_map_fields'
export const getDextanoMapFieldsStorage = () => getJSONFromLocalStorage<ExtractionFieldMap | null>(entry, null)

/** The one before stays when no other can be had. */
export async function getDextanoMapFields(): Promise<void> {
  if (!isDextanoActive()) return
  try {
    const map = await askExtractionService<ExtractionFieldMap>('dextano_token', 'GET', 'mapFieldDefaultsDextano')
    if (!isEmpty(map)) saveJSONInLocalStorage(map, entry)
  } catch (error) {
    logError(error, 'ERROR_GETTING_DEXTANO_DEFAULT_FIELDS')
  }
}

/** Of the fields that companies add, only the company's own. */
export function filterDextanoFieldsByCustomFields(): string[] {
  const own = modules.entityController.getCompanyCustomFields() || []
  const fields = Object.keys(getDextanoMapFieldsStorage() ?? {})
  const isKnown = (field: string) =>
    !field.startsWith('custom_fields.') || own.some((key) => field === `custom_fields.${key}`)
  return own.length > 0 ? fields.filter(isKnown) : fields
}
