import type { GeolocationPlugin } from '@capacitor/geolocation'
import { isPhone, pluginOf } from './phone'

const phonePosition = pluginOf<GeolocationPlugin>('Geolocation')

/** Nobody may know where the phone is, this app may not, or its user has just said no. */
const refused = /000[3789]$/

/** What a web view offers too; but that asks the user once more, in the name of "localhost". */
const onPhone: Pick<Geolocation, 'getCurrentPosition'> = {
  getCurrentPosition(tell, fail, options) {
    phonePosition.getCurrentPosition(options).then(
      (position) => tell(position as unknown as GeolocationPosition),
      ({ code }) => fail?.({ code: refused.test(code) ? 1 : 2 } as GeolocationPositionError),
    )
  },
}

/** Undefined on a device without positioning. */
export const geolocation = isPhone ? onPhone : globalThis.navigator?.geolocation

interface Place {
  countryCode: string
}

/** A point in each country that the app serves: the nearest one tells the country. */
const countries: [countryCode: string, latitude: number, longitude: number][] = [
  ['ES', 40.4, -3.7],
  ['PT', 39.6, -8.0],
  ['FR', 46.6, 2.4],
  ['GB', 52.6, -1.5],
  ['DE', 51.2, 10.4],
  ['IT', 42.8, 12.6],
  ['MX', 23.6, -102.5],
  ['PE', -9.2, -75.0],
  ['BR', -10.8, -52.9],
  ['US', 39.8, -98.6],
]

/** The country around a position, roughly; a browser knows no places. */
export async function reverseGeocode({ latitude, longitude }: GeolocationCoordinates): Promise<Place[]> {
  const distance = ([, north, east]: (typeof countries)[number]) =>
    Math.hypot(north - latitude, (east - longitude) * Math.cos((latitude * Math.PI) / 180))
  const [nearest] = countries.toSorted((one, other) => distance(one) - distance(other))
  return nearest ? [{ countryCode: nearest[0] }] : []
}
