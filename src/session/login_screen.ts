import './session.css'
import { getCurrentUser } from '../core/current_user'
import { logError } from '../core/logging'
import { modules } from '../core/registry'
import { closeLayers } from '../navigation/layers'
import { feedbackModal } from '../navigation/modals'
import { changeCurrentLanguage, getCurrentLanguage, getUserDeviceLanguage } from '../ui/localization'
import { appStatusManager } from '../ui/status_store'
import './password_login'
import { closeSession } from './session_store'
import { finishSignOn } from './single_sign_on'
import '../vistas/login.hbs'

/** Whoever sees the login screen is logged out. */
export async function load(): Promise<void> {
  await closeSession()
  appStatusManager.resetStatus()
  const language = getUserDeviceLanguage()
  if (!getCurrentUser() && language !== getCurrentLanguage()) {
    changeCurrentLanguage(language).catch((error) => logError(error, 'LOGIN_ERROR'))
  }
  // Also a dialog that is still coming in: it was answered before it had settled.
  await feedbackModal('hide')
  closeLayers()
}

export function afterRender(): void {
  modules.push_notifications.revokeFCMToken()
  finishSignOn()
}
