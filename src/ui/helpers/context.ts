import { isEmpty } from 'lodash-es'
import { globalConfig } from '../../core/config/global'
import { DeviceProvider } from '../../core/device_provider'
import { features } from '../../core/features'
import { settingsRepository } from '../../core/settings'
import { getCurrentLanguage } from '../localization'
import type { Helpers } from '../templates'

const myTeamHeaders = new Map([
  ['advancePayments', 'lang-my-team-advance-payments'],
  ['reports', 'lang-my-team-reports'],
])

/** The phone, the app and the company's plan and settings, as far as screens differ by them. */
export const contextHelpers: Helpers = {
  /** Names the environment too when the app didn't start in production. */
  appVersion: () => globalConfig.app_version + (globalConfig.initialMode === 'prod' ? '' : `-${globalConfig.mode}`),
  getWalletRoute: () =>
    globalConfig.web ? '' : `${new DeviceProvider().platform}_${getCurrentLanguage()}.svg`.toLowerCase(),
  getMyTeamHeader: (entity: string) => myTeamHeaders.get(entity) ?? 'lang-my-team',
  emptyMyTeamEntities: (reports: unknown, advancePayments: unknown) => isEmpty(reports) && isEmpty(advancePayments),
}

export const contextConditions: Helpers = {
  hasFeature: (id: number) => features.hasFeature(id),
  showUserKmPrice: () => !settingsRepository.getSettings('hide_user_km_price', false),
}
