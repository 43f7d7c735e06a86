import { isLoggedIn } from '../core/current_user'
import { keyValues } from '../core/storage'
import { showDialog } from '../navigation/feedback'
import { getLocalizedString } from '../ui/localization'
import { syncController } from './synchronization'

let replacing: Promise<unknown> | undefined

/** Downloads everything again, once for all that is damaged; without a network the next start does it. */
export function replaceDamagedFiles(): void {
  if (!isLoggedIn()) return
  keyValues.removeItem('last_sync_at')
  if (replacing) return
  void showDialog(getLocalizedString('lang-damaged-data'), getLocalizedString('lang-warning'))
  replacing = syncController.synchronize().finally(() => {
    replacing = undefined
  })
}
