import { apiPath, globalConfig } from '../core/config/global'
import { companyHeader } from '../core/current_user'
import { file_manager } from '../core/files/file_manager'
import { readList } from '../core/files/read_list'
import { logError } from '../core/logging'
import type { Category } from '../core/records/category'
import type { Entity } from '../core/records/entity'
import type { CustomField } from '../core/records/field'
import { dataOf } from '../core/requests/answers'
import type { Answer, Headers } from '../core/requests/api_provider'
import { ask } from '../core/requests/ask'
import { saveJSONInLocalStorage } from '../core/storage'
import { storedRecord } from '../core/stored_record'

const { TICKET_ID, INVOICE_ID, ALLOWANCE_ID } = globalConfig.entities
const withFields = { with: 'entityCompanyFields' }

/** Replaces the stored kinds of records; a failure leaves the old ones in use. */
export async function downloadEntitiesWithFields(): Promise<Entity[]> {
  const entities = dataOf(await ask<Answer<Entity[]>>(apiPath('entities'), companyHeader(), withFields))
  saveJSONInLocalStorage(entities, 'entities')
  return file_manager.writeJSONInFile('entities', entities, null)
}

/** Never rejects; the empty list is no answer, as whoever checks a batch of answers sees. */
export async function getEntitiesWithFieldsFromApi(headers?: Headers): Promise<Answer<Entity[]> | []> {
  try {
    return await ask(apiPath('entities'), headers, withFields)
  } catch (error) {
    logError(error, 'GET ALL_ANTITIES')
    return []
  }
}

export const getEntityFieldsFromApi = (
  id: number | string,
  headers?: Headers,
  params?: Record<string, unknown>,
): Promise<Answer<Entity>> => ask(apiPath('entities', id, 'fields'), headers, params)

export const getEntitiesFromFile = (): Promise<Entity[]> => readList('entities')

/** An empty record when there is none. */
export async function getEntityById(id: number): Promise<Entity | Record<string, never>> {
  return (await getEntitiesByIds([id]))[id] ?? {}
}

export async function getEntitiesByIds(ids: number[]): Promise<Record<number, Entity | undefined>> {
  const entities = await getEntitiesFromFile()
  return Object.fromEntries(ids.map((id) => [id, entities.find((entity) => entity.id === id)]))
}

/** Keys of the fields that the company has for expenses; false as long as nothing was downloaded. */
export function getCompanyCustomFields(): string[] | false {
  const entities = storedRecord<Entity[]>('entities', [])
  const categories = storedRecord<Category[]>('categories', [])
  if (entities.length === 0 && categories.length === 0) return false
  const ofExpenses = entities.filter(({ id }) => [TICKET_ID, INVOICE_ID, ALLOWANCE_ID].some((kind) => kind === id))
  const fields: CustomField[] = [
    ...ofExpenses.flatMap((entity) => entity.entity_company_fields?.[0]?.fields ?? []),
    ...categories.flatMap((category) => category.category_company_fields?.[0]?.fields ?? []),
  ]
  return [...new Set(fields.filter((field) => field.is_deleted !== true).map(({ key }) => key))]
}
