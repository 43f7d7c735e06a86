import { apiPath, globalConfig } from '../config/global'
import type { uris_v2 } from '../config/uris'
import { companyHeader } from '../current_user'
import { sessionAtWork } from '../session_at_work'
import { settingsRepository } from '../settings'
import { getJSONFromLocalStorage, keyValues, saveJSONInLocalStorage } from '../storage'
import { dataOf, failureOf } from './answers'
import { type Answer, apiProvider } from './api_provider'

/** Whether the company's receipts are read by the service. */
export const isDextanoActive = (): boolean => Boolean(settingsRepository.getSettings('activate_dextano'))

/** Where the phone keeps what opens the service: for its readings, and for the documents of expenses. */
const authorizations = {
  dextano_token: 'authDextano',
  dextano_attachment_token: 'authDextanoAttachments',
} as const
type ServiceToken = keyof typeof authorizations

interface Issued {
  access_token?: string | null
  /** The region that serves the user. */
  provider?: string | null
}

const week = 7 * 24 * 60 * 60
const now = () => Math.floor(Date.now() / 1000)

const stored = (entry: ServiceToken) => getJSONFromLocalStorage<(Issued & { timestamp: number }) | null>(entry, null)

/** The stored token, as long as it is good. */
export function getDextanoTokenAndCheckExpiracy(entry: ServiceToken): string | undefined {
  const { access_token, timestamp = 0 } = stored(entry) ?? {}
  return now() - timestamp <= week ? access_token || undefined : undefined
}

export function getDextanoRegion(entry: ServiceToken): string {
  const region = stored(entry)?.provider
  return region && region !== 'unknown' ? region : 'GLOBAL'
}

async function tokenFor(entry: ServiceToken): Promise<string> {
  const known = getDextanoTokenAndCheckExpiracy(entry)
  if (known) return known
  const body = { resource: 'non_resource' }
  const path = apiPath(authorizations[entry])
  const issued = dataOf(await apiProvider.sendRequest<Answer<Issued>>('POST', path, companyHeader(), body))
  const { access_token = null, provider = null } = issued
  saveJSONInLocalStorage({ access_token, provider, timestamp: now() }, entry)
  if (!access_token) throw new Error('The extraction service has no token for the user')
  return access_token
}

/** Asks the service that reads documents, keeps attachments and measures routes; the API hands out what opens it. */
export async function askExtractionService<T>(
  entry: ServiceToken,
  method: string,
  uri: keyof typeof uris_v2,
  data?: unknown,
  timeout?: number,
): Promise<T> {
  const session = sessionAtWork()
  const send = async () => {
    const headers = { Accept: 'application/json;v=1', Authorization: `Bearer ${await tokenFor(entry)}` }
    session.throwIfAborted()
    const url =
      globalConfig.extraction_service.replace('{region}', getDextanoRegion(entry)) + globalConfig.network.uris_v2[uri]
    return apiProvider.sendRequestToOutsideApi<T>(method, url, headers, data, timeout)
  }
  const answer = await send().catch((failure) => {
    if (failureOf(failure).status !== 401 || session.aborted) throw failure
    // The phone may take an old token for a good one: its clock can have been wrong.
    keyValues.removeItem(entry)
    return send()
  })
  session.throwIfAborted()
  return answer.data
}
