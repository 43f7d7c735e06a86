import { getCurrentUser } from '../core/current_user'
import { logError } from '../core/logging'
import { notBuilt } from '../core/registry'
import { app_history } from '../navigation/history'
import { closeLayers } from '../navigation/layers'
import { feedbackModal } from '../navigation/modals'
import { beforeLoadTemplate } from '../navigation/screen_loader'
import { changeCurrentLanguage, getCurrentLanguage, getUserDeviceLanguage } from '../ui/localization'
import { loader } from '../ui/page'
import { setStatusBar } from '../ui/phone_bars'
import { appStatusManager } from '../ui/status_store'
import { closeSession } from './session_store'

/** Shows the login screen: whoever sees it is logged out. */
export async function login(animation?: string, callback?: () => unknown): Promise<void> {
  await closeSession()
  loader('hide')
  appStatusManager.resetStatus()
  const language = getUserDeviceLanguage()
  if (!getCurrentUser() && language !== getCurrentLanguage()) {
    changeCurrentLanguage(language).catch((error) => logError(error, 'LOGIN_ERROR'))
  }
  try {
    // Also a dialog that is still coming in: it was answered before it had settled.
    await feedbackModal('hide')
    closeLayers()
    setStatusBar('login')
    app_history.resetHistory('login', [], false)
    await beforeLoadTemplate('login', animation, {})
  } catch (error) {
    logError(error, 'LOGIN_ERROR')
  }
  notBuilt('push_notifications.revokeFCMToken', undefined)
  callback?.()
}
