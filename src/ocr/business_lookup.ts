import { apiPath, globalConfig } from '../core/config/global'
import { logError, logEvent } from '../core/logging'
import { type Answer, apiProvider } from '../core/requests/api_provider'

/** A merchant, as the API and the lookup service know it. */
export interface Business {
  business_name: string
  cif?: string
  category_id?: number
  fiscal_address: string
  postal_code: string
  city: string
}

type Found = Answer<Business[]>

const pathPart = (cif: string) => cif.replace(/[^\w-]/g, '')

export const getBusinessInfo = (cif: string): Promise<Found> =>
  apiProvider.sendRequest('GET', apiPath('get_businesses', pathPart(cif)))

/**
 * Who has a tax id: the lookup service is asked for each country at once, and the first in the order of `locales` that
 * knows it decides; else the API. True when nobody can be asked.
 */
export async function getBusinessInfoWithLocale(cif: string, locales: string | string[]): Promise<Found | true> {
  try {
    const found = await askService(cif, [locales].flat())
    return found ?? (await getBusinessInfo(cif))
  } catch (error) {
    logError(error, 'BUSINESS_ERROR')
    logEvent('business_403_error', globalConfig.templates.current, {})
    return true
  }
}

async function askService(cif: string, locales: string[]): Promise<Found | undefined> {
  const { server, user, pass, auth_uri } = globalConfig.business_service
  if (!server) return undefined
  const credentials = { username: user, password: pass }
  const signIn = await apiProvider.sendRequestToOutsideApi<{ token?: string }>(
    'POST',
    server + auth_uri,
    {},
    credentials,
  )
  const { token } = signIn.data
  if (!token) return undefined
  const headers = { Authorization: `Bearer ${token}` }
  const ask = async (locale: string) => {
    const url = `${server}/${locale}/${pathPart(cif)}`
    const { data } = await apiProvider.sendRequestToOutsideApi<Found>('GET', url, headers)
    return data.status === 'ok' ? data : undefined
  }
  const answers = await Promise.all(locales.map((locale) => ask(locale).catch(() => undefined)))
  return answers.find((answer) => answer !== undefined)
}
