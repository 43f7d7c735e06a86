import settings from 'virtual:settings'
import type { EnvironmentSettings } from './deployment'

/** What the app knows of the service it talks to; the host switch copies one and lays the user's own host over it. */
export interface Environment {
  timeout: number
  ocr_timeout?: number
  host: string
  host_v2: string
  adminHost: string
  api_v2: string
  auth: { url: string; client_id: string; client_secret: string; default_scope: string }
  recoverPasswordUrl: string
  zelCardRatesUrl?: string
  zelCardMqtAppId?: string
  mqtPinWidgetHost?: string
  country?: string
  host_identifier?: string
  zc_doc_type?: string
}

function environment(name: string, given: EnvironmentSettings): Environment {
  const { client_id, client_secret, auth_url, timeout, ...rest } = given
  return {
    timeout: timeout ?? (name === 'local' ? 60000 : 15000),
    ocr_timeout: 30000,
    ...rest,
    host_v2: given.host_v2 || servedFrom(),
    api_v2: '/api',
    auth: { url: auth_url ?? '/oauth/token', client_id, client_secret, default_scope: '*' },
  }
}

const servedFrom = () => (typeof location === 'undefined' ? '' : location.origin)

export const environments: Record<string, Environment> = Object.fromEntries(
  Object.entries(settings.environments).map(([name, given]) => [name, environment(name, given)]),
)
