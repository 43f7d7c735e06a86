import settings from 'virtual:settings'
import { activeEnvironment, apiPath, globalConfig } from '../core/config/global'
import { file_manager } from '../core/files/file_manager'
import { log, logError } from '../core/logging'
import type { HostDescriptor } from '../core/records/host'
import { apiProvider } from '../core/requests/api_provider'
import { keyValues } from '../core/storage'
import { unmask } from './host_mask'

/** Keeps the last answer of the lookup, so that the next start talks to the same host. */
const hostFileName = 'host.json'

const { network } = globalConfig

/** Asks which host serves a person; the service answers the bare record. */
function getAuthProvider(email: string, country?: string): Promise<HostDescriptor | undefined> {
  const body = { identifier: email, ...(country && { country: country.toUpperCase() }) }
  return apiProvider.sendRequestToMasterApi('POST', apiPath('getAuthProvider'), {}, body)
}

/** Finds the host of a person and, unless they sign on elsewhere, switches the app to it. */
export async function handleHost(email: string, country?: string): Promise<HostDescriptor> {
  // Whatever host an earlier lookup has switched to, only the first one knows all people.
  globalConfig.mode = globalConfig.initialMode
  try {
    const descriptor = await getAuthProvider(email, country)
    if (!descriptor) throw new Error('The lookup names no host')
    changeHostConfig(descriptor)
    await saveHostInfo(descriptor)
    return descriptor
  } catch (error) {
    logError(error, 'HANDLE_HOST_ERROR_2')
    keyValues.removeItem('login_info')
    throw error
  }
}

/** Makes the host of a password login the active environment: the one in use, with the host's own values laid over. */
function changeHostConfig(host: HostDescriptor): void {
  const { host_identifier, native_login, api_url, gestor_url, client_id, secret_id, zc_doc_type, country } = host
  if (!host_identifier || !native_login || !api_url) return

  const environment = structuredClone(activeEnvironment())
  environment.host_v2 = api_url
  environment.host_identifier = host_identifier
  if (gestor_url) environment.adminHost = gestor_url
  if (client_id) environment.auth.client_id = unmask(client_id, settings.client_mask)
  if (secret_id) environment.auth.client_secret = unmask(secret_id, settings.client_mask)
  if (zc_doc_type) environment.zc_doc_type = zc_doc_type
  if (country) environment.country = country
  network.environments[host_identifier] = environment
  globalConfig.mode = host_identifier
}

/** Keeps the switch for the next start. If that fails, it still holds for this run. */
async function saveHostInfo(host: HostDescriptor): Promise<void> {
  try {
    await file_manager.writeJSONInFile(hostFileName, host, null, true)
  } catch (error) {
    logError(error, 'HOST_CONTROLLER_DOWNLOAD_INFRA_FAIL_ERROR')
  }
}

/** At the start: back to the host of the last login. */
export async function loadHost(): Promise<void> {
  try {
    changeHostConfig(await file_manager.readJSONFromFile<HostDescriptor>(hostFileName))
  } catch {
    log('No host is kept', 'hostController')
  }
}

/** The countries in which one can sign up; none when the service does not tell. */
export async function getAvailableCountries(): Promise<{ code: string }[]> {
  try {
    const answer = await apiProvider.sendRequestToMasterApi('GET', apiPath('get_countries'))
    return answer.data as { code: string }[]
  } catch (error) {
    logError(error, 'HOST_CONTROLLER_GET_COUNTRIES_ERROR')
    return []
  }
}
