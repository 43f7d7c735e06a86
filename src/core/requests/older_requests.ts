import type { Answer, Headers } from './api_provider'

/** What a failed request of the older layer rejects with; status 0: no answer came. */
export interface OlderFailure {
  status: number
  statusText: string
  responseText?: string
  // biome-ignore lint/suspicious/noExplicitAny: whatever the server answered
  responseJSON?: any
}

/** The older way of talking to the API; see `apiProvider` for the newer. */
export const App = {
  cargarAjax<T = Answer>(
    _type: string,
    _path: string,
    _body?: unknown,
    _headers?: Headers,
    _contentType?: string,
    _answerType?: string,
    _timeout?: number,
  ): Promise<T> {
    throw new Error('unbuilt')
  },
  cargarAjaxFormData<T = Answer>(
    _type: string,
    _path: string,
    _form: FormData,
    _headers?: Headers,
    _timeout?: number,
  ): Promise<T> {
    throw new Error('unbuilt')
  },
  downloadFile(_path: string): Promise<Blob> {
    throw new Error('unbuilt')
  },
  downloadFile2(_path: string, _body: unknown): Promise<{ status: number; headers: unknown; data: Blob }> {
    throw new Error('unbuilt')
  },
  loadExternalAjax<T = unknown>(
    _type: string,
    _url: string,
    _body?: unknown,
    _headers?: Headers,
    _contentType?: string,
    _answerType?: string,
    _timeout?: number,
  ): Promise<T> {
    throw new Error('unbuilt')
  },
}
