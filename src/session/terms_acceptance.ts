import { apiPath, globalConfig } from '../core/config/global'
import { getCurrentUser } from '../core/current_user'
import { logError } from '../core/logging'
import { App, type OlderFailure } from '../core/requests/older_requests'
import { saveJSONInLocalStorage } from '../core/storage'
import { syncController } from '../lifecycle/synchronization'
import { app_history } from '../navigation/history'
import { getLocalizedString } from '../ui/localization'
import { currentPage, loader } from '../ui/page'
import { enterApp } from './enter_app'
import { adviceOn, showDialog, showErrorToast, showToast } from './feedback'
import { backToSignUp, register } from './sign_up'
import { fieldsOf } from './sign_up_form'
import { customizeStyles } from './theme'

/** Goes on once both boxes are ticked: with the login of a registered user, else with the sign-up. */
export function continuePopHandler(button: HTMLElement): void {
  const page = currentPage()
  const input = (name: string) => page.querySelector<HTMLInputElement>(`#signup_form [name="${name}"]`)
  const accepted = ['pop_checked', 'tyc_checked'].map((name) => {
    const isTicked = page.querySelector(`[data-name="${name}"] .custom-check.checked`) !== null
    const field = input(name)
    if (field) field.value = isTicked ? '1' : '0'
    return isTicked
  })
  if (accepted.includes(false)) showDialog(getLocalizedString('lang-must-accept-pop'))
  else if (input('status_id')?.value === '2') updatePop(button.dataset.sameUser === '1')
  else register()
}

/** Tells the server what the user has accepted, and lets them in. */
export async function updatePop(sameUser: boolean): Promise<void> {
  const form = currentPage().querySelector<HTMLFormElement>('#signup_form')
  const { pop_checked, tyc_checked } = form ? fieldsOf(form) : {}
  if (pop_checked !== '1' || tyc_checked !== '1') {
    showToast({ body: getLocalizedString('lang-must-accept-pop'), background_color_class: 'bg-c-3' })
    return
  }

  app_history.savePendingMethod('updatePop', [sameUser])
  loader('show')
  try {
    const body = { app_version: globalConfig.app_version, pop_checked: 1, tyc_checked: 1 }
    const answer = await App.cargarAjax('POST', apiPath('accept_terms'), body)
    if (answer.status !== 'ok') throw answer
    app_history.emptyPendingMethod()
    saveJSONInLocalStorage({ ...getCurrentUser(), pop_checked: 1, tyc_checked: 1 }, 'current_user')
    if (sameUser) {
      customizeStyles()
      void syncController.synchronize(true, true)
    } else {
      await enterApp('slide:up')
    }
  } catch (error) {
    tellWhyNot(error as OlderFailure)
  }
}

function tellWhyNot(failure: OlderFailure): void {
  // With new tokens the request layer runs the action again.
  if (failure.status === 401) return
  loader('hide')
  logError(failure, 'UPDATE_POP_ERROR')
  if (failure.status === 403) {
    showDialog(failure.responseJSON?.data?.message ?? '', getLocalizedString('lang-error'), backToSignUp())
  } else {
    app_history.emptyPendingMethod()
    showErrorToast(adviceOn(failure, 'lang-default-error'))
  }
}
