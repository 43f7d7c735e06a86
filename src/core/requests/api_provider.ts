export type Headers = Record<string, string | number | false | undefined>

/** The usual answer of the API. */
export interface Answer<T = unknown> {
  status: string
  data: T
}

/** What a failed request rejects with (besides "delegatedLogout" and false). No `status`: no answer came. */
export interface RequestFailure {
  status?: number
  data?: unknown
  headers: Record<string, unknown>
  url: string
  method: string
  message: string
}

export class ApiProvider {
  sendRequest<T = Answer>(
    _method: string,
    _path: string,
    _headers?: Headers,
    _data?: unknown,
    _timeout?: number,
  ): Promise<T> {
    throw new Error('unbuilt')
  }
  sendRequestToMasterApi<T = Answer>(
    _method: string,
    _path: string,
    _headers?: Headers,
    _data?: unknown,
    _timeout?: number,
  ): Promise<T> {
    throw new Error('unbuilt')
  }
  downloadBlob(_method: string, _path: string, _headers?: Headers, _data?: unknown, _timeout?: number): Promise<Blob> {
    throw new Error('unbuilt')
  }
  /** Resolves with the whole answer. */
  sendRequestWithoutInterceptors<T = unknown>(
    _method: string,
    _path: string,
    _headers?: Headers,
    _data?: unknown,
    _timeout?: number,
  ): Promise<{ status: number; headers: unknown; data: T }> {
    throw new Error('unbuilt')
  }
  sendRequestToOutsideApi<T = unknown>(
    _method: string,
    _url: string,
    _headers?: Headers,
    _data?: unknown,
    _timeout?: number,
  ): Promise<{ status: number; headers: unknown; data: T }> {
    throw new Error('unbuilt')
  }
  sendStreamedRequest<T = Answer>(_method: string, _path: string, _headers?: Headers, _data?: unknown): Promise<T> {
    throw new Error('unbuilt')
  }
  stringifyUrlParams(_params: Record<string, unknown>): string {
    throw new Error('unbuilt')
  }
  noOkResponses(_answers?: unknown[]): boolean {
    throw new Error('unbuilt')
  }
  clearTokensAndReturnToLogin(): void {
    throw new Error('unbuilt')
  }
  subscribeTokenRefresh(_callback: (token: string) => void): void {
    throw new Error('unbuilt')
  }
  onAccessTokenRefresh(_token: string): void {
    throw new Error('unbuilt')
  }
  /** Fails every request that waits for a refresh. */
  failWaitingRequests(_failure: unknown): void {
    throw new Error('unbuilt')
  }
}

export const apiProvider = new ApiProvider()
