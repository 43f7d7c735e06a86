import '../src/alerts/first'
import { activeEnvironment } from '../src/core/config/global'
import { file_manager } from '../src/core/files/file_manager'
import { App } from '../src/core/requests/app_requests'
import { keyValues, loadKeyValues, saved } from '../src/core/storage'
import { Store } from '../src/core/store'
import { saveExpense } from '../src/expenses/sending/save_expense'
import { inTurnToSend } from '../src/lifecycle/uploads'
import { handleHost } from '../src/session/host'
import { openSession, type Tokens } from '../src/session/session_store'
import { readProfile } from '../src/session/user/profile'

/** Leaves the session of somebody who has logged in, and has read the news of the last update. */
async function enter(username: string): Promise<void> {
  await handleHost(username)
  const { url, client_id, client_secret, default_scope: scope } = activeEnvironment().auth
  const grant = { grant_type: 'password', client_id, client_secret, scope, username, password: 'Zelvanto-1' }
  const tokens = await App.cargarAjax<Tokens>('POST', url, grant)
  await openSession(await readProfile(tokens.access_token), tokens)
  keyValues.setItem('show_update_msg', 'false')
  await saved()
}

/**
 * The app's own stores, and what writes into them without a screen, built as a module that a page of the app's origin
 * can load: see `inStore` in `app.ts`.
 */
export const store = { files: file_manager, keyValues, saved, enter, saveExpense, inTurnToSend }

/** Reads anew what the app may have written since. */
export async function lookAgain(): Promise<void> {
  await saved()
  await loadKeyValues()
  Store.clear()
}

await file_manager.initialize()
