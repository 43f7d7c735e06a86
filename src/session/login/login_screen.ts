import '../session.css'
import { getCurrentUser } from '../../core/current_user'
import { late } from '../../core/late'
import { logError } from '../../core/logging'
import { modules } from '../../core/registry'
import { isOpenElsewhere } from '../../core/storage'
import { emptyLayers } from '../../navigation/layers'
import { feedbackModal } from '../../navigation/modals'
import { afterPaint } from '../../ui/after_paint'
import { changeCurrentLanguage, getCurrentLanguage, getUserDeviceLanguage } from '../../ui/localization'
import { appStatusManager } from '../../ui/status_store'
import { closeSession, forgetPendingLogin } from '../session_store'
import '../../vistas/login.hbs'

const singleSignOn = late(() => import('./single_sign_on'), { first: true })

/** Whoever sees the login screen is logged out. A session that only another page of the app shows goes on there. */
export async function load(): Promise<void> {
  if (isOpenElsewhere()) forgetPendingLogin()
  else await closeSession()
  appStatusManager.resetStatus()
  const language = getUserDeviceLanguage()
  if (!getCurrentUser() && language !== getCurrentLanguage()) {
    changeCurrentLanguage(language).catch((error) => logError(error, 'LOGIN_ERROR'))
  }
  // What is still being said can be about whoever was here before.
  await feedbackModal('hide')
}

export function afterRender(): void {
  emptyLayers()
  if (!isOpenElsewhere()) modules.push_notifications.revokeFCMToken()
  afterPaint('LOGIN_ERROR', () => singleSignOn.finishSignOn())
}
