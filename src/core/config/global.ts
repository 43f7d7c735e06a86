import settings from 'virtual:settings'
import { type Environment, environments } from './environments'
import { advance_payments, businesses, entities, reports, tickets } from './expenses'
import { uris_v2 } from './uris'

/**
 * The app's one configuration record. Nearly all of it is fixed; the fields that change at run time
 * each have one owner, named beside them.
 */
export const globalConfig = {
  /** The browser build: the same app without a phone's services. */
  web: import.meta.env.MODE === 'web',
  debug: import.meta.env.DEV && import.meta.env.MODE !== 'test',
  /** Names the active environment; the host switch changes it. */
  mode: settings.mode,
  /** `mode` as the app started; written by the start-up. */
  initialMode: settings.mode,
  /** The one of `package.json`. */
  app_version: import.meta.env.APP_VERSION as string,
  /** Written by the start-up on Android. */
  android_version: undefined as string | undefined,
  /** True until somebody's first home screen has loaded; links wait in `url_to_handle` meanwhile. */
  is_ondeviceready_executing: false,
  url_to_handle: '',
  network: {
    environments,
    uris_v2,
    legal: settings.legal as Record<string, { terms_of_use: string; privacy_policy: string } | undefined>,
    /** One token refresh at a time. */
    refreshing_token: false,
  },
  /** The screen on display; written by the screen loader. */
  templates: { current: null as string | null },
  ux: {
    /** A change of screen or a movement of the side menu runs. */
    animating: false,
    side_menu_position: 'left',
    /** Header and footer by screen; each screen registers its own rows. */
    header: { default: 'default:slide' } as Record<string, string>,
    footer: { default: 'none' } as Record<string, string>,
  },
  languages: {
    default: 'es',
    uris: { available_languages: 'lang/available_lang.json', dictionaries: 'lang/lang_code.json' },
  },
  countries: {
    default: 'ES',
    list: [
      { code: 'ES', name: 'España' },
      { code: 'PT', name: 'Portugal' },
      { code: 'FR', name: 'Francia' },
      { code: 'GB', name: 'Reino Unido' },
    ],
  },
  /** In each language's own order; in English "MMM D, YYYY LT". */
  date_format: 'll LT',
  tickets,
  reports,
  advance_payments,
  businesses,
  rates: { currencyLength: 3, defaultCurrency: 'EUR', defaultCurrencySymbol: '€', servers: settings.rates },
  units: { distance: { default: 'km' } },
  business_service: { ...settings.business_service, auth_uri: '/auth' },
  extraction_service: settings.extraction_service,
  mexican_invoices: settings.mexican_invoices,
  entities,
}

/** The settings of the service in use; read afresh, since a login can switch it. */
export function activeEnvironment(): Environment {
  const { environments } = globalConfig.network
  const found = environments[globalConfig.mode] ?? environments[settings.mode]
  if (!found) throw new Error(`No settings for the environment "${globalConfig.mode}"`)
  return found
}

/** Messages and links bring ids from outside: one that is none would ask for something else. */
const leadsElsewhere = (part: string | number): boolean =>
  part === '' || /(^|\/|%2f)\.\.?($|\/|%2f)/i.test(String(part))

/** The path of an API call: `apiPath('ticket', id)` gives "/api/expenses/" and the id. */
export function apiPath(uri: keyof typeof uris_v2, ...rest: (string | number)[]): string {
  if (rest.some(leadsElsewhere)) throw new Error(`No part of "${uri}" has such an id`)
  return [activeEnvironment().api_v2 + uris_v2[uri], ...rest].join('/')
}
