import { globalConfig } from '../core/config/global'
import { logError } from '../core/logging'
import { sessionAtWork } from '../core/session_at_work'
import { app_history } from '../navigation/history'

/** It is somebody's: without a session, the login screen is on its way. */
export const openHome = (animation?: string): unknown =>
  sessionAtWork() === undefined ? undefined : app_history.callControllerMethod('home', [animation])

/**
 * Opens what a push message of these types asks for; false when none waits. Home opens when it shows nothing: the
 * expense may have got its picture already.
 */
export async function openPushMessage(types: number | number[]): Promise<boolean> {
  const { history } = app_history
  const { current } = globalConfig.templates
  const opening = app_history.executePendingNotificationAction(types)
  if (!opening) return false
  await opening.catch((error) => logError(error, 'PUSH_MESSAGE_ERROR'))
  if (app_history.history === history && globalConfig.templates.current === current) await openHome()
  return true
}
