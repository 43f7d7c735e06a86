import { globalConfig } from '../core/config/global'
import { isLoggedIn } from '../core/current_user'
import { logError } from '../core/logging'
import { app_history } from '../navigation/history'

/** Home belongs to a session. Without one the login screen is opening already. */
export const openHome = (animation?: string): unknown =>
  isLoggedIn() ? app_history.callControllerMethod('home', [animation]) : undefined

/**
 * Opens what a parked push message of these types asks for; false when there is none. Where that leads to no other
 * screen, home opens: the expense may have got its picture already.
 */
export async function openPushMessage(types: number | number[]): Promise<boolean> {
  const { history } = app_history
  const { current } = globalConfig.templates
  const opening = app_history.executePendingNotificationAction(types)
  if (!opening) return false
  await opening.catch((error) => logError(error, 'PUSH_MESSAGE_ERROR'))
  // What is tapped from now on has no home screen to wait for.
  globalConfig.is_ondeviceready_executing = false
  if (app_history.history === history && globalConfig.templates.current === current) await openHome()
  return true
}
