import { apiProvider, type Headers } from './api_provider'
import { withParams } from './with_params'

/** Reads from the API; the answer comes whole. */
export const ask = <T>(
  path: string,
  headers?: Headers,
  params?: Record<string, unknown>,
  timeout?: number,
): Promise<T> => apiProvider.sendRequest<T>('GET', withParams(path, params), headers, undefined, timeout)

/** For a question that is worth no long wait: without an answer its user is served as well. */
export const soon = 5000
