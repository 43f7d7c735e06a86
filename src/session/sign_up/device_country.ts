import { globalConfig } from '../../core/config/global'
import { log } from '../../core/logging'
import { my_geolocation } from '../../navigation/my_geolocation'
import { permissions } from '../../platform/permissions'
import { geolocation, reverseGeocode } from '../../platform/position'
import { getSimInfo as readSim, type SimInfo } from '../../platform/sim'
import { getUserDeviceLanguage } from '../../ui/localization'

let simData: SimInfo | undefined

/** Read once a run; the phone's owner may have a say. */
async function getSimInfo(): Promise<SimInfo> {
  if (!simData) {
    const mayRead = (await permissions.check('phone state')) || (await permissions.request('phone state'))
    if (!mayRead) throw new Error('cannot get sim info permission denegate')
  }
  simData ??= await readSim()
  return simData
}

const getGPSPosition = (): Promise<GeolocationPosition> =>
  new Promise((resolve, reject) => {
    if (!geolocation) throw new Error('can not get coordinates from gps')
    geolocation.getCurrentPosition(resolve, reject, my_geolocation.options)
  })

async function getGPSCountryCode(): Promise<string> {
  const { coords } = await getGPSPosition()
  const [place] = await reverseGeocode(coords)
  if (!place) throw new Error('can not get country code')
  return place.countryCode
}

/** The SIM's country; where the phone is only when the SIM names none. */
async function getCountryCode(): Promise<string> {
  if (globalConfig.web) return globalConfig.countries.default
  return (await getSimInfo()).countryCode || getGPSCountryCode()
}

export async function logCountryCode(): Promise<void> {
  log(await getCountryCode(), 'COUNTRY CODE IS')
}

/** What the sign-up proposes: the SIM's country when the phone speaks its language too. */
export async function guessNotLoggedUserCountry(): Promise<string> {
  const sim = await readSim().catch(() => undefined)
  const country = sim?.countryCode.toLowerCase()
  return country && country === getUserDeviceLanguage().toLowerCase() ? country : globalConfig.languages.default
}
