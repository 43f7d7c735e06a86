import { failureOf } from '../core/requests/answers'
import { networkInfoProvider } from '../core/requests/network_info'
import { showContentUnavailableModal, showWayHome } from '../navigation/links'
import type { TeamList } from './team_lists'

/** Says why a screen of the team can't be had, and leads home. A list has texts of its own. */
export function explainTeamFailure(failure: unknown, list?: Pick<TeamList, 'failure' | 'timeout'>): true {
  const { status, answer } = failureOf(failure)
  if (!networkInfoProvider.isOnline()) showWayHome('lang-online-feature-error')
  else if (status === 403) showContentUnavailableModal()
  // With that message the session has ended, and its user has been told.
  else if (answer?.message !== 'The refresh token is invalid.')
    showWayHome((status === 0 ? list?.timeout : list?.failure) ?? 'lang-default-error')
  return true
}
