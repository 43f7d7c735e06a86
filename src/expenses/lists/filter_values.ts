import { tickets } from '../../core/config/expenses'
import { features } from '../../core/features'
import type { Category } from '../../core/records/category'
import { modules } from '../../core/registry'
import type { TextKey } from '../../core/text_keys'
import { getLocalizedString } from '../../ui/localization'
import { getLocalizedKeyFromName, getVariableTranslationText } from '../../ui/server_names'
import { distanceUnit } from '../currency/amounts'

/** A value that the sheet offers. */
export interface Choice {
  id: number
  text: string
  /** By which a change of language finds the text; a company's own names have none in the dictionary. */
  key: string
  /** They are meant as well. */
  children?: Category[]
}

export function types(): Choice[] {
  const { ticket, factura, km, dieta } = tickets.types
  const keys: [id: number, key: TextKey][] = [
    [ticket, 'lang-ticket'],
    [factura, 'lang-bill'],
    [km, distanceUnit() === 'MI' ? 'lang-miles' : 'lang-kilometres'],
    [dieta, 'lang-allowances'],
  ]
  return keys.map(([id, key]) => ({ id, key, text: getLocalizedString(key) }))
}

/** What the server has named. */
const named = (kind: string) => (record: { id: number; name: string; children?: Category[] }) => ({
  id: record.id,
  key: getLocalizedKeyFromName(`${kind}-${record.name}`),
  text: getVariableTranslationText(record.name, kind),
  children: record.children,
})

export async function categories(): Promise<Choice[]> {
  const { getAllowancesFromFile, tariffOfUser } = modules.allowanceRepository
  const hasAllowances = features.hasFeature(features.FEATURE_ALLOWANCES)
  const allowances = hasAllowances ? await getAllowancesFromFile({ tariffs: tariffOfUser() }) : []
  return [...(await modules.categoryRepository.getCategoriesFromFile()), ...allowances].map(named('lang-category'))
}

export async function reportStatuses(): Promise<Choice[]> {
  const statuses = await modules.reportStatusRepository.getReportStatusesFromFile()
  return statuses.map(named('lang-status'))
}
