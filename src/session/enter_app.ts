import { keyValues, saved, saveLastSyncDate } from '../core/storage'
import { noteAccountOnPhone } from '../lifecycle/account_data'
import { runDownloads } from '../lifecycle/downloads'
import { app_history } from '../navigation/history'
import { customizeStyles } from './theme'

export const openHome = (animation: string): unknown => app_history.callControllerMethod('home', [animation])

/** Brings all lists of the user to the phone, then opens the home screen. */
export async function enterApp(animation: string): Promise<void> {
  await runDownloads('login')
  // A refused token has ended the session, though no download gave up.
  if (!keyValues.getItem('token')) return
  await noteAccountOnPhone()
  saveLastSyncDate()
  await saved()
  customizeStyles()
  openHome(animation)
}
