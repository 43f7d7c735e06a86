import { logError } from '../core/logging'
import { controller } from '../core/registry'
import { reasonOf } from '../core/requests/older_refusals'
import { adviceOn, showErrorToast } from '../navigation/feedback'
import { getLocalizedString } from '../ui/localization'
import { currentPage, loader } from '../ui/page'
import { askAgain } from './ask_again'
import {
  showFailedAttemptFeedback,
  showNotValidatedFeedback,
  showTooManyFailedAttemptsFeedback,
  showWithoutCompanyFeedback,
} from './feedback'
import type { RefusalCode } from './profile'

/** A failed request, or a refusal by the app itself. */
interface LoginFailure {
  code?: RefusalCode | 'SSO_ERROR' | 'UNEXPECTED'
  /** With "SSO_ERROR", the text key that says why. */
  reason?: unknown
  status?: number
  responseJSON?: { error?: string; hint?: number | string }
}

/** Tells why a login has failed and what to do. */
export function handleLoginError(error: unknown): void {
  logError(error, 'ERROR_LOGIN')
  loader('hide')
  const dialog = dialogOn(error as LoginFailure)
  if (dialog) void controller.login().then(dialog)
  else showToastOn(error as LoginFailure)
}

/** The same for a login that has failed on another screen. */
export function returnToLoginAfter(error: unknown): void {
  logError(error, 'ERROR_LOGIN')
  const failure = error as LoginFailure
  void controller.login('slide:left').then(dialogOn(failure) ?? (() => showToastOn(failure)))
}

/** The dialog for a failure where trying again doesn't help; nothing for any other. */
function dialogOn({ code, responseJSON }: LoginFailure): (() => void) | undefined {
  if (code === 'NO_APP_COMPANIES') return showWithoutCompanyFeedback
  if (code === 'NO_VALIDATED') return showNotValidatedFeedback
  if (responseJSON?.error === 'LoginErrorLimitExceededException') return showTooManyFailedAttemptsFeedback
  return undefined
}

function showToastOn(failure: LoginFailure): void {
  const { code, reason, status, responseJSON } = failure
  // The older request layer has told the user already.
  if (status === 403 && reasonOf(responseJSON)) return
  if (responseJSON?.error === 'invalid_grant' && Number(responseJSON.hint)) {
    showFailedAttemptFeedback(responseJSON.hint!)
    askAgain(currentPage().querySelector('#password'))
  } else if (code === 'SSO_ERROR') {
    showErrorToast(getLocalizedString(String(reason), getLocalizedString('lang-login-error')))
  } else {
    showErrorToast(adviceOn(failure, 'lang-login-error'))
  }
}
