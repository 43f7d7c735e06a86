import '../session.css'
import { activeEnvironment, apiPath } from '../../core/config/global'
import { logError } from '../../core/logging'
import { controller } from '../../core/registry'
import { apiProvider } from '../../core/requests/api_provider'
import { keyValues } from '../../core/storage'
import { adviceOn, say } from '../../navigation/feedback'
import { findText, getLocalizedString } from '../../ui/localization'
import { currentPage, loader } from '../../ui/page'
import { askAgain } from '../ask_again'
import { forgetPendingLogin, type Tokens } from '../session_store'
import { handleLoginAfterObtainToken } from './landing'
import { returnToLoginAfter } from './login_errors'
import '../../vistas/auth2faLogin.hbs'

/** The screen asks for the code that the server has sent by e-mail. */
export const load = () => ({ params: { email: keyValues.getItem('auth2fa_username') } })

export const afterRender = (): void => handleResendCodeLogic()

const codeInput = () => currentPage().querySelector<HTMLInputElement>('.input-code')

export async function handleAuth2faLoginButton(): Promise<void> {
  const input = codeInput()
  if (input?.value) await auth2fa(input.value)
  else askAgain(input, getLocalizedString('lang-auth_required_code'))
}

/** A second login with the same code would end the first: the button answers once at a time. */
export function codeKeyHandler(_input: HTMLElement, event: Event): void {
  if ((event as KeyboardEvent).key !== 'Enter') return
  currentPage().querySelector<HTMLElement>('.js-on-auth2fa-login-pressed')?.click()
}

async function auth2fa(code: string): Promise<void> {
  loader('show')
  let tokens: Tokens
  try {
    tokens = await exchangeCode(code)
  } catch (error) {
    handleAuth2faLoginError(error)
    return
  }
  forgetPendingLogin()
  try {
    await handleLoginAfterObtainToken(tokens)
  } catch (error) {
    returnToLoginAfter(error)
  }
}

async function exchangeCode(code: string): Promise<Tokens> {
  const { url, client_id, client_secret, default_scope: scope } = activeEnvironment().auth
  const token = keyValues.getItem('auth2fa_temporary_token')
  const grant = { grant_type: '2fa', client_id, client_secret, scope, code, token }
  const { data } = await apiProvider.sendRequestWithoutInterceptors<{ token_type?: string } & Tokens>(
    'POST',
    url,
    {},
    grant,
  )
  if (data.token_type !== 'Bearer' || !data.access_token || !data.refresh_token)
    throw new Error('The answer holds no tokens')
  return data
}

/** A wrong code can be corrected; without a valid temporary token the login has to start again. */
function handleAuth2faLoginError(error: unknown): void {
  logError(error, 'ERROR_LOGIN')
  loader('hide')
  const code = (error as { data?: { error?: string } }).data?.error
  if (code === 'invalid_token' || code === 'expired_token') {
    void controller.login('slide:left').then(() => say('problem', getLocalizedString('lang-auth_error_message')))
    return
  }
  askAgain(codeInput(), findText(`lang-auth_${code}`) || adviceOn(error, 'lang-default-error'))
}

export const auth2faLogout = (): Promise<boolean> => controller.login('slide:right')

export async function auth2faResendCode(): Promise<void> {
  loader('show')
  try {
    const body = { email: keyValues.getItem('auth2fa_username'), token: keyValues.getItem('auth2fa_temporary_token') }
    await apiProvider.sendRequest('POST', apiPath('resend_code'), {}, body)
    say('done', getLocalizedString('lang-auth_resend_code_success'), { time: 3000 })
    handleResendCodeLogic()
  } catch (error) {
    say('problem', adviceOn(error, 'lang-default-error'))
  } finally {
    loader('hide')
  }
}

const secondsBetweenCodes = 30
let timerInterval: ReturnType<typeof setInterval> | undefined

/** Counts down to the moment when another code can be asked for. */
export function handleResendCodeLogic(): void {
  const page = currentPage()
  const button = page.querySelector<HTMLButtonElement>('.js-auth2fa-resend-code')
  const wait = page.querySelector('#resend-2fa-block-message')
  const seconds = page.querySelector('#resend-2fa-timer')
  if (!button || !wait || !seconds) return

  const end = Date.now() + secondsBetweenCodes * 1000
  const show = () => {
    const left = Math.max(0, Math.round((end - Date.now()) / 1000))
    seconds.textContent = String(left)
    button.disabled = left > 0
    wait.classList.toggle('display-n', left === 0)
    if (left === 0) clearInterval(timerInterval)
  }
  clearInterval(timerInterval)
  timerInterval = setInterval(show, 1000)
  show()
}
