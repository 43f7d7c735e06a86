import '../session.css'
import { activeEnvironment, globalConfig } from '../../core/config/global'
import { getCurrentUser } from '../../core/current_user'
import { logError } from '../../core/logging'
import { modules } from '../../core/registry'
import { dataOf } from '../../core/requests/answers'
import { keyValues } from '../../core/storage'
import { changeCurrentLanguage, getUserDeviceLanguage } from '../../ui/localization'
import '../../ui/helpers/server_names'
import '../../vistas/first_login.hbs'

/** The countries in which companies can be registered. */
const countriesOffered = ['PT', 'GB', 'ES', 'FR', 'IT', 'MX']

/** Asks somebody who belongs to no company yet for theirs. */
export async function load() {
  keyValues.removeItem('show_update_msg')
  keyValues.removeItem('login_info')
  const language = getCurrentUser()?.language
  const [countries] = await Promise.all([
    getCountries(),
    changeCurrentLanguage(language || getUserDeviceLanguage()).catch((error) => logError(error, 'FIRST_LOGIN_ERROR')),
  ])
  return {
    countries_list: countries.filter(({ code }) => countriesOffered.includes(code)),
    preselected_country: (language || activeEnvironment().country)?.toUpperCase(),
  }
}

async function getCountries(): Promise<{ code: string }[]> {
  try {
    return dataOf(await modules.countryRepository.getCountriesFromApi())
  } catch (error) {
    logError(error, 'FIRST_LOGIN_ERROR')
    return globalConfig.countries.list
  }
}
