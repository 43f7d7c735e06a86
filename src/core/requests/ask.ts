import { apiProvider, type Headers } from './api_provider'
import { withParams } from './with_params'

/** Reads from the API; the answer comes whole. */
export const ask = <T>(path: string, headers?: Headers, params?: Record<string, unknown>): Promise<T> =>
  apiProvider.sendRequest<T>('GET', withParams(path, params), headers)
