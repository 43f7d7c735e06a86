import { apiPath } from '../core/config/global'
import type { Entity } from '../core/records/entity'
import { type Answer, apiProvider, type Headers } from '../core/requests/api_provider'
import { withParams } from '../core/requests/with_params'
import { overwriteDefaultEntityFields } from './field_configuration'

export const entityRepository = {
  overwriteDefaultEntityFields,

  getEntityFieldsFromApi(
    id: number | string,
    headers?: Headers,
    params?: Record<string, unknown>,
  ): Promise<Answer<Entity>> {
    return apiProvider.sendRequest('GET', withParams(apiPath('entities', id, 'fields'), params), headers)
  },
}

export type EntityRepository = typeof entityRepository
