import { features } from '../core/features'
import { modules } from '../core/registry'

/** The company pays allowances, and the user has a tariff for them. */
export const canChangeAllowance = (): boolean =>
  features.hasFeature(features.FEATURE_ALLOWANCES) && modules.userRepository.currentUserHasAllowanceTariff()

/** The user may put reports under a travel. */
export const showTravels = (): boolean =>
  features.hasFeature(features.TRAVEL_FEATURE) &&
  Boolean(modules.userRepository.currentUserHasPermissionOnAction('show_travels'))
