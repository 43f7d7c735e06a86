import { apiProvider } from './api_provider'

/** A path with its parameters, when there are any. */
export const withParams = (path: string, params: Record<string, unknown> = {}): string =>
  Object.keys(params).length > 0 ? path + apiProvider.stringifyUrlParams(params) : path
