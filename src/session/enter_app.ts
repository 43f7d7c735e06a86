import { saved, saveLastSyncDate } from '../core/storage'
import { noteAccountOnPhone } from '../lifecycle/account_data'
import { runDownloads } from '../lifecycle/downloads'
import { sessionAtWork } from '../lifecycle/session_at_work'
import { app_history } from '../navigation/history'
import { customizeStyles } from './theme'

export const openHome = (animation: string): unknown => app_history.callControllerMethod('home', [animation])

/** Brings all lists of the user to the phone, then opens the home screen. */
export async function enterApp(animation: string): Promise<void> {
  const session = sessionAtWork()
  await runDownloads('login')
  // A refused request has ended the session, though no download gave up.
  if (sessionAtWork() !== session) return
  await noteAccountOnPhone()
  saveLastSyncDate()
  await saved()
  customizeStyles()
  openHome(animation)
}
