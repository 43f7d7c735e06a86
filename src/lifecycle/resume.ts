import { getCurrentUser, isRegistered } from '../core/current_user'
import { deleteDownloaded } from '../core/files/downloaded'
import { getStringFromLocalstorage } from '../core/storage'
import { app_history } from '../navigation/history'
import { leadAway } from '../navigation/typed_forms'
import { runSteps } from './steps'

/** The type of a push message that only synchronizes: no form has to be given up for it. */
const SYNCHRONIZES = 4

/** The app is back in the foreground. */
export function resume(): void {
  if (getStringFromLocalstorage('token') && isRegistered(getCurrentUser())) {
    void runSteps('resume')
    if (!app_history.executePendingNotificationAction(SYNCHRONIZES) && app_history.pending_notification_action)
      leadAway(() => app_history.executePendingNotificationAction())
  }
  void deleteDownloaded()
}
