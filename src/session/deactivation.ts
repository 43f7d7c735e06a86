import { apiPath } from '../core/config/global'
import './session.css'
import { logError } from '../core/logging'
import { failureOf } from '../core/requests/answers'
import { apiProvider } from '../core/requests/api_provider'
import { adviceOn, asks, say } from '../navigation/feedback'
import { isPageInPageShowing, pageInPage } from '../navigation/panels'
import { getLocalizedString } from '../ui/localization'
import { loader } from '../ui/page'
import { loadPartialTemplate } from '../ui/templates'
import { logoutAsAsked } from './logout'
import { getCurrentUserId } from './user/user'

/** Opens the panel that explains what deleting the account means, or closes the one that is open. */
export function onDeactivateUser(): void {
  if (isPageInPageShowing()) {
    pageInPage('hide')
    return
  }
  const panel = document.querySelector('.page-in-page')!
  loadPartialTemplate('navigable_page_in_page', panel, { customLangKey: { text: getLocalizedString('lang-back') } })
  loadPartialTemplate('deactivate_user_modal', panel.querySelector('.js-left-container')!, {})
  pageInPage('show')
}

async function deactivateUser(): Promise<void> {
  try {
    await apiProvider.sendRequest('POST', apiPath('users', getCurrentUserId(), 'deactivate'))
  } catch (error) {
    // An attempt whose answer was lost has done it already.
    if (failureOf(error).answer?.errors?.error !== 'INACTIVE_USER_LOGIN') throw error
  }
}

export async function showConfirmDeactivateUserModal(): Promise<void> {
  pageInPage('hide')
  const [title, text] = [
    getLocalizedString('lang-delete-account'),
    getLocalizedString('lang-deactivate-user-text-confirm'),
  ]
  if (!(await asks(title, text, { name: getLocalizedString('lang-ok'), color: 'bg-c-3 color-w-0100' }))) return
  loader('show')
  try {
    await deactivateUser()
    loader('hide')
    await logoutAsAsked('slide:left')
  } catch (error) {
    loader('hide')
    say('problem', adviceOn(error, 'lang-default-error'), { time: 2000 })
    logError(error, 'DEACTIVATING_USER_ERROR')
  }
}
