import { getCurrentUserActiveCompany, isDelegatedSession } from '../core/current_user'
import { features } from '../core/features'
import { modules } from '../core/registry'
import { settingsRepository } from '../core/settings'
import { getUserCards } from './cards'

const isOn = (feature: number): boolean => features.hasFeature(feature, getCurrentUserActiveCompany()?.id)

/** Whether the user reconciles the movements of their cards. */
export const showConciliationsOption = (): boolean =>
  getUserCards().length > 0 && isOn(features.FEATURE_CARDS) && showExternalConciliationsOption()

/** Whether the user has to do with reconciliations at all. */
export function showExternalConciliationsOption(): boolean {
  const may = modules.userRepository.getActionsPermission(['reconcile', 'deconcile', 'app_conciliation'])
  return (
    isOn(features.FEATURE_APP_CONCILIATIONS) &&
    Boolean((may.reconcile || may.deconcile) && may.app_conciliation) &&
    (!isDelegatedSession() || settingsRepository.getSettings('has_conciliations_in_delegatee_mode') === true)
  )
}
