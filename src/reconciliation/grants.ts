import { modules } from '../core/registry'
import { networkInfoProvider } from '../core/requests/network_info'
import { adviceOn, say, showDialog } from '../navigation/feedback'
import { footerBlock } from '../ui/animations'
import { getLocalizedString } from '../ui/localization'

export const getPermissions = () => modules.userRepository.getActionsPermission(['reconcile', 'deconcile'])

const isBlocked = (action: string) => Boolean(modules.userRepository.currentUserHasPermissionOnAction(action))
export const canManuallyConciliate = () => !isBlocked('block_manual_conciliation')
export const canConciliateMismatches = () => !isBlocked('block_mismatch_conciliation')

/** The button in a block of the action bar. */
export const barButton = (block: string): HTMLElement => footerBlock(block).querySelector('button')!

/** The buttons of the action bar outlive their user: they leave for one and come back for the next. */
export function applyPermissions(): void {
  const { reconcile } = getPermissions()
  for (const block of ['magic', 'reconcileMagic']) barButton(block).classList.toggle('display-n', !reconcile)
}

/** Says what went wrong. Only the server reconciles, so without a network the dialog leads home. Also serves as a screen's `explain`. */
export function showError(failure: unknown): true {
  if (networkInfoProvider.isOnline()) {
    say('problem', adviceOn(failure, 'lang-default-error'))
    return true
  }
  const name = getLocalizedString('lang-gohome')
  void showDialog(getLocalizedString('lang-online-feature-error'), undefined, { name, event_class: 'js-gohome' })
  return true
}
