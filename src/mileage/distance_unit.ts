import { getActiveCompanyId } from '../core/current_user'
import { modules } from '../core/registry'
import type { TextKey } from '../core/text_keys'

export const distanceUnit = (companyId = getActiveCompanyId()): string =>
  modules.companyRepository.getCompanyDistanceUnit(companyId)

const tags: Record<string, [miles: TextKey, kilometres: TextKey]> = {
  short: ['lang-miles-short', 'lang-kilometres-short'],
  age: ['lang-mileage', 'lang-kilometrage'],
  distance: ['lang-distance-mi', 'lang-distance-km'],
}

/**
 * The key of what the unit of a company, else of the one at work, is called: in short, as the name of such an expense, or
 * of its distance.
 */
export function getCompanyDistanceUnitTag(type?: unknown, companyId?: unknown): TextKey {
  const [miles, kilometres] = tags[String(type)] ?? ['lang-miles', 'lang-kilometres']
  return distanceUnit(typeof companyId === 'number' ? companyId : undefined) === 'MI' ? miles : kilometres
}
