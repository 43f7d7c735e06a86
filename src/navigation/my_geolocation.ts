import { socket } from '../core/socket'
import { geolocation } from '../platform/position'
import { locationPage } from '../platform/settings_page'
import { getLocalizedString } from '../ui/localization'
import { loader, watchScreen } from '../ui/page'
import { askBefore, say } from './feedback'

export const geolocationSockets = {
  /** Shows the businesses around a position; the loading overlay is its to hide. */
  getCloseBusinesses: socket<(position: GeolocationPosition) => unknown>(() => loader('hide')),
}

/** Asks the phone where it is, for who looks for a business around. */
export const my_geolocation = {
  options: { enableHighAccuracy: true, timeout: 5000, maximumAge: 3000 } satisfies PositionOptions,
  /** How far around, in metres. */
  max_distance: 1000,

  getCurrentPosition(options?: PositionOptions): void {
    if (!geolocation) {
      say('note', getLocalizedString('lang-geolocation-unavailable'))
      return
    }
    loader('show')
    const { positionSuccessCallback, positionErrorCallback } = my_geolocation
    // Whoever has gone elsewhere meanwhile doesn't want it any more.
    const isSameScreen = watchScreen()
    geolocation.getCurrentPosition(
      (position) => isSameScreen() && positionSuccessCallback(position),
      (error) => isSameScreen() && positionErrorCallback(error),
      options ?? my_geolocation.options,
    )
  },

  positionSuccessCallback: (position: GeolocationPosition): unknown => geolocationSockets.getCloseBusinesses(position),

  positionErrorCallback({ code }: Pick<GeolocationPositionError, 'code'>): void {
    loader('hide')
    const isRefused = code === 1
    const body = isRefused ? 'lang-geolocation-permission-error' : 'lang-get-position-default-error'
    askBefore('', getLocalizedString(body), {
      name: getLocalizedString('lang-settings'),
      data_attributes: { ruta: 'goSettings', id: locationPage },
    })
  },
}
