import '../session.css'
import { apiPath, globalConfig } from '../../core/config/global'
import { logError } from '../../core/logging'
import { controller } from '../../core/registry'
import { dataOf, failureOf, isUnanswered } from '../../core/requests/answers'
import { apiProvider } from '../../core/requests/api_provider'
import { keyValues } from '../../core/storage'
import type { TextKey } from '../../core/text_keys'
import { adviceOn, reasonForRefusal, say, showDialog } from '../../navigation/feedback'
import { app_history } from '../../navigation/history'
import { feedbackModal, isFeedbackShowing } from '../../navigation/modals'
import { shakeX } from '../../ui/effects'
import { getLocalizedString } from '../../ui/localization'
import { currentPage, loader } from '../../ui/page'
import { askForMissing } from '../ask_again'
import { getAvailableCountries, handleHost } from '../host'
import { guessNotLoggedUserCountry } from './device_country'
import { fieldsOf, findMistake, type SignUpForm } from './sign_up_form'
import { withoutPasswords } from './terms_screen'
import '../../ui/helpers/server_names'
import '../../vistas/signup.hbs'

/** The sign-up screen, with what was filled in before when somebody comes back to it. */
export async function load(formData?: SignUpForm | null) {
  if (isFeedbackShowing()) feedbackModal('hide')
  keyValues.removeItem('login_info')
  const [available_countries, lang] = await Promise.all([getAvailableCountries(), guessNotLoggedUserCountry()])
  return { ...formData, available_countries, lang }
}

const signUpForm = () => currentPage().querySelector<HTMLFormElement>('#signup_form')

/** The chosen kind of account goes into the form. */
export function companyTypeCheckEventHandler(option: HTMLElement): void {
  const input = currentPage().querySelector<HTMLInputElement>('[name="company_type_id"]')
  if (input) input.value = option.dataset.type ?? ''
}

/** Checks the form and asks whether the address is free; then come the terms. */
export async function continueToPopHandler(): Promise<void> {
  const form = signUpForm()
  if (!form) return
  const fields = fieldsOf(form)
  const mistake = findMistake(fields, form.querySelector('.custom-check.checked') !== null)
  if (mistake) {
    askForMissing(form)
    showError(mistake)
    return
  }

  loader('show')
  const country = form.querySelector<HTMLSelectElement>('#country_selector')?.value || globalConfig.languages.default
  try {
    const { registered } = await handleHost(fields.email ?? '', country)
    if (registered && fields.email === unansweredEmail) {
      await askToValidate()
      return
    }
    loader('hide')
    if (registered) {
      showError('lang-register-error')
      return
    }
    const payload = { ...fields, country }
    app_history.updateTemplateParams('signup', [undefined, withoutPasswords(payload)])
    void controller.pop('slide:right', payload)
  } catch (error) {
    logError(error, 'HANDLE_HOST_ERROR')
    loader('hide')
    showDialog(adviceOn(error, 'lang-default-error'), getLocalizedString('lang-error'))
  }
}

const showError = (key: TextKey) => showDialog(getLocalizedString(key), getLocalizedString('lang-error'))

/** Whose registration got no answer: the account may exist all the same. */
let unansweredEmail: string | undefined

async function isRegisteredUnanswered({ email = '', country }: Record<string, string>): Promise<boolean> {
  return email === unansweredEmail && Boolean((await handleHost(email, country)).registered)
}

async function askToValidate(): Promise<void> {
  unansweredEmail = undefined
  await controller.login('slide:left')
  showDialog(getLocalizedString('lang-register-ok-msg'), getLocalizedString('lang-register-ok-title'))
}

/** Creates the account, once the terms are accepted; the form lies hidden in their screen. */
export async function register(): Promise<void> {
  const form = signUpForm()
  if (!form) return
  const fields = fieldsOf(form)
  if (fields.pop_checked !== '1' || fields.tyc_checked !== '1') {
    say('failed', getLocalizedString('lang-must-accept-pop'), { time: 2000 })
    return
  }
  if (Object.values(fields).includes('')) {
    shakeX(form, 7, -7, 100, 5)
    return
  }

  loader('show')
  try {
    if (!(await isRegisteredUnanswered(fields))) {
      const payload = { app_version: globalConfig.app_version, ...fields }
      dataOf(await apiProvider.sendRequestToMasterApi('POST', apiPath('register'), {}, payload))
    }
    await askToValidate()
  } catch (error) {
    loader('hide')
    if (isUnanswered(error)) unansweredEmail = fields.email
    const mistake = reasonForRefusal(error) ?? mistakeFoundByServer(error)
    if (mistake) showDialog(mistake, getLocalizedString('lang-error'), backToSignUp())
    else say('problem', adviceOn(error, 'lang-default-error'))
  }
}

function mistakeFoundByServer(failure: unknown): string | undefined {
  const { status, answer } = failureOf(failure)
  if (status !== 422) return undefined
  const [emailKey] = answer?.errors?.email ?? []
  if (emailKey) return getLocalizedString(emailKey, getLocalizedString('lang-register-invalid-email'))
  return answer?.errors?.password && getLocalizedString('lang-invalid-password')
}

/** The dialog's button reopens the sign-up form as the back link of the terms screen does. */
function backToSignUp() {
  const payload = currentPage().querySelector<HTMLElement>('[data-ruta="signup"]')?.dataset.payload
  return {
    event_class: undefined,
    data_attributes: { ruta: 'signup', animation: 'slide:left', ...(payload && { payload }) },
  }
}
