import { apiPath } from '../core/config/global'
import { companyHeader } from '../core/current_user'
import { file_manager } from '../core/files/file_manager'
import { logError } from '../core/logging'
import type { FieldRelationshipRow } from '../core/records/field'
import { failureOf } from '../core/requests/answers'
import { apiProvider } from '../core/requests/api_provider'

/** What the values of a leading field leave of one that follows it. */
export interface SlaveEntry {
  key: string
  operation: 'filter' | 'disable'
  /** The values allowed for each leading value; those under "null" always are. */
  options: Record<string, (string | null)[]>
  /** The leading values that open the field; without any, all but an empty one do. */
  enableValues?: string[]
}

/** By kind of record ("null": any), then by leading field. */
export interface FieldsRelationships {
  entities: Record<string, Record<string, SlaveEntry[]>>
}

const fileName = 'fieldsRelationships'

/** The entry itself, never what every object inherits: the keys are values that a company has thought of. */
export const ownEntry = <T>(entries: Record<string, T>, key: string): T | undefined =>
  Object.hasOwn(entries, key) ? entries[key] : undefined

/**
 * Brings the company's related values to the phone. A company without any gets 404, and no failure here stops a login: the
 * old file stays in use.
 */
export async function downloadEntityFieldsRelationships(): Promise<FieldsRelationships | []> {
  try {
    const rows = await fetchFieldsRelationshipsStreamed()
    if (!rows?.length) return []
    return await file_manager.writeJSONInFile(fileName, groupRelationships(rows), null, true)
  } catch (error) {
    if (failureOf(error).status !== 404) logError(error, 'FIELDS_RELATIONSHIPS_ERROR')
    return []
  }
}

async function fetchFieldsRelationshipsStreamed(): Promise<FieldRelationshipRow[] | undefined> {
  type Rows = FieldRelationshipRow[]
  const path = apiPath('fieldsRelationships')
  const answer = await apiProvider.sendStreamedRequest<Rows | { data?: Rows }>('POST', path, companyHeader())
  return Array.isArray(answer) ? answer : answer.data
}

/**
 * All rows are kept. Which fields are related at all is decided when a form opens: the kinds of records, which say so,
 * may still be on their way.
 */
export function groupRelationships(rows: FieldRelationshipRow[]): FieldsRelationships {
  const entities: FieldsRelationships['entities'] = {}
  for (const { entity_id, master_field, slave_field, master_value, slave_value, operation } of rows) {
    const slaves = entryOf(entryOf(entities, String(entity_id), {}), master_field, [])
    let slave = slaves.find(({ key }) => key === slave_field)
    if (!slave) {
      slave = { key: slave_field, operation: operation || 'filter', options: {} }
      slaves.push(slave)
    }
    if (operation === 'disable') {
      slave.enableValues ??= []
      if (master_value !== null && !slave.enableValues.includes(master_value)) slave.enableValues.push(master_value)
    } else {
      entryOf(slave.options, String(master_value), []).push(slave_value)
    }
  }
  return { entities }
}

function entryOf<T>(entries: Record<string, T>, key: string, empty: T): T {
  if (!Object.hasOwn(entries, key)) entries[key] = empty
  return entries[key]!
}

/** Nothing as long as there is no readable file: then no field leads another. */
export const readRelationships = (): Promise<FieldsRelationships | undefined> =>
  file_manager.findJSONInFile<FieldsRelationships>(fileName).catch(() => undefined)
