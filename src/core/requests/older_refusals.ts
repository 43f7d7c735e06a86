import { activeEnvironment, globalConfig } from '../config/global'
import { getCurrentHost, isDelegatedSession } from '../current_user'
import { log, logError } from '../logging'
import { keyValues } from '../storage'
import { type OlderFailure, sendAjax, withSessionHeaders } from './ajax'
import {
  forgetAction,
  giveUpAction,
  isRefusedAgain,
  noteRefusal,
  parkedAction,
  repeatParkedAction,
} from './parked_action'
import { endDelegatedSession, endSession, endsDelegatedSession, showSessionExpired } from './session_end'
import { type ParkedAction, sessionSockets } from './session_sockets'
import { fateOf, refreshTokens, waitForRefresh } from './token_refresh'

const { network } = globalConfig

/** How things stood when a request went out. */
interface Sent {
  token: string | null
  delegatee?: unknown
  action?: ParkedAction
}

/** Runs for every failed request to the API, before the caller's own handling, and never changes what the caller gets. */
export function handleFailure(failure: OlderFailure, sent: Sent): void {
  log(`${failure.status} ${failure.statusText}: ${failure.method} ${failure.path}`, 'App', 'debug')
  try {
    handleRefusal(failure, sent)
  } catch (error) {
    logError(error, 'REQUEST_FAILURE_HANDLER_ERROR')
  }
}

function handleRefusal(failure: OlderFailure, sent: Sent): void {
  if (endsDelegatedSession(failure.status, sent.delegatee)) {
    // A failure has been reported and shown where it happened.
    endDelegatedSession('DELEGATED_LOGOUT_ERROR').catch(() => {})
  } else if (failure.status === 401) {
    handleExpiredToken(sent)
  } else if (failure.status === 403) {
    handleForbidden(failure, sent)
  }
}

function handleExpiredToken({ token, action }: Sent): void {
  const fate = fateOf(token)
  if (fate === 'ended') {
    forgetAction(action)
  } else if (!network.auto_refresh) {
    giveUpAction(action)
  } else {
    noteRefusal(action)
    // The caller learns of its failure before its action runs again.
    if (fate === 'refreshed') setTimeout(repeatParkedAction)
    else refreshToken()
  }
}

/** Gives the parked action new tokens and runs it again, or opens home when none is parked. */
export async function refreshToken(): Promise<void> {
  if (isRefusedAgain()) return giveUpAction(parkedAction())
  const isOwnRefresh = !network.refreshing_token
  try {
    await renewTokens()
  } catch {
    // The session goes on when no answer has come, and with it the wait for an action that doesn't run again.
    if (keyValues.getItem('token')) giveUpAction(parkedAction(), 'lang-server-unavailable')
    return
  }
  repeatParkedAction(isOwnRefresh)
}

/**
 * For a request that no action stands behind: true when it has a new token, and can simply be sent again. Rejects when
 * there is no new one.
 */
export async function renewTokenAfter({ status }: OlderFailure, token: string | null): Promise<boolean> {
  const fate = fateOf(token)
  if (status !== 401 || fate === 'ended' || isDelegatedSession() || !network.auto_refresh) return false
  if (fate === 'in use') await renewTokens()
  return true
}

/** Waits for the refresh that is under way, whichever layer has started it, or starts one. */
function renewTokens(): Promise<string> {
  if (network.refreshing_token) return new Promise(waitForRefresh)
  const url = getCurrentHost() + activeEnvironment().auth.url
  return refreshTokens(
    (data) => sendAjax('POST', url, { headers: withSessionHeaders(), data }),
    (failure) => {
      const tag = keyValues.getItem('refresh_token') ? 'REFRESHING_TOKEN_ERROR' : 'NO_REFRESH_TOKEN_ERROR'
      if (globalConfig.templates.current !== 'login') logError(failure, tag)
      endSession(undefined, showSessionExpired)
    },
  )
}

function handleForbidden({ responseJSON }: OlderFailure, { token, action }: Sent): void {
  forgetAction(action)
  sessionSockets.hideFeedback()
  const reason = reasonOf(responseJSON)
  if (reason) sessionSockets.showRequestError(...reason)
  if (reason || globalConfig.templates.current === 'login' || fateOf(token) === 'ended') sessionSockets.hideLoader()
  else endSession(undefined, showSessionExpired)
}

/** The refusals that keep the user logged in: title and body of their message. */
export function reasonOf(answer: OlderFailure['responseJSON']): [title: string, body: string] | undefined {
  if (answer?.errors?.code === 'VALIDATION_ERROR') return ['lang-error', 'lang-non-validated-user']
  if (answer?.errors?.error === 'INACTIVE_USER_LOGIN') return ['lang-inactive-user-error', 'lang-inactive-user']
  if (answer?.message === 'This action is unauthorized.') return ['lang-error', 'lang-unauthorized']
  return undefined
}
