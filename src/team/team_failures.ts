import { failureOf } from '../core/requests/answers'
import { networkInfoProvider } from '../core/requests/network_info'
import { showContentUnavailableModal, showWayHome } from '../navigation/links'

/** Says why a screen of the team can't be had, and leads home. `text` is that of a list. */
export function explainTeamFailure(failure: unknown, text?: string): true {
  const { status, answer } = failureOf(failure)
  if (!networkInfoProvider.isOnline()) showWayHome('lang-online-feature-error')
  else if (status === 403) showContentUnavailableModal()
  // The end of the session has told it.
  else if (answer?.message !== 'The refresh token is invalid.')
    showWayHome(text ? `${text}${status === 0 ? '-timeout' : ''}` : 'lang-default-error')
  return true
}
