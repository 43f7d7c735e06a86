import { getActiveCompanyId } from '../current_user'
import { type Answer, apiProvider, type Headers } from './api_provider'
import { tellForbidden } from './forbidden'
import { formFields } from './form_fields'

/** Short ways through `apiProvider`: for what travels as the fields of a form, for files, and for other services. */
export const App = {
  cargarAjax<T = Answer>(type: string, path: string, body: object = {}, headers?: Headers): Promise<T> {
    return tellForbidden(apiProvider.sendRequest<T>(type, path, headers, formFields(body)))
  },

  downloadFile(path: string): Promise<Blob> {
    return tellForbidden(apiProvider.downloadBlob('GET', path))
  },

  /** However long the service takes to make the file. */
  downloadFile2(path: string, body: object, company = getActiveCompanyId()): Promise<Blob> {
    return apiProvider.downloadBlob('POST', path, { company }, body, Number.POSITIVE_INFINITY)
  },

  async loadExternalAjax<T = unknown>(type: string, url: string): Promise<T> {
    return (await apiProvider.sendRequestToOutsideApi<T>(type, url)).data
  },
}
