import { analytics } from '../platform/analytics'
import { crashReporter } from '../platform/crash_reporter'
import { globalConfig } from './config/global'
import { activeCompanyOf, getCurrentUser } from './current_user'
import { pathOf } from './requests/url_path'

type LogLevel = 'debug' | 'warn' | 'warning' | 'error'

/** Developer output; silent unless `debug` is on. */
export function log(message: unknown, caller?: string, level?: LogLevel): void {
  if (!globalConfig.debug) return
  const text = caller ? `${caller}: ${message}` : String(message)
  if (level === 'debug') console.debug(text)
  else if (level === 'warn' || level === 'warning') console.warn(text)
  else if (level === 'error') console.error(text)
  else console.log(text)
}

/** Reports a failure: to the console in debug builds, else to the crash reporter, without anything secret. */
export function logError(error: unknown, tag?: string): void {
  if (globalConfig.debug) {
    console.log(`Error in ${tag}`)
    console.error(error instanceof Error ? error : withoutSecrets(error))
    return
  }
  if (globalConfig.web) return
  quietly(() => {
    const email = getCurrentUser()?.email
    crashReporter.log(JSON.stringify(withoutSecrets(error)))
    crashReporter.setCustomKey('app_version', globalConfig.app_version)
    crashReporter.setCustomKey('emitter', tag ?? 'unknown')
    crashReporter.setCustomKey('user', email ?? 'Unknown user')
    if (email) crashReporter.setUserId(email)
    crashReporter.recordError(tag ?? 'An unnamed error occurred in a script; the log holds the details')
  })
}

/**
 * What may leave the phone: the record of a failed request holds more, tokens in its headers and passwords in its body
 * among it.
 */
function withoutSecrets(error: unknown): object {
  if (typeof error !== 'object' || error === null) return { message: String(error) }
  // biome-ignore lint/suspicious/noExplicitAny: anything can be thrown
  const { name, message, stack, status, statusText, code, reason, method, path } = error as Record<string, any>
  // The message of a server can quote what somebody has bought, and so can that of an error in reading JSON.
  const isOwn = error instanceof Error && !(error instanceof SyntaxError)
  const known = {
    name,
    message: isOwn ? message : statusText,
    stack: isOwn && stack,
    status,
    code,
    reason: reason instanceof Error ? reason.message : reason,
    method,
    path: typeof path === 'string' ? pathOf(path) : undefined,
  }
  return Object.fromEntries(Object.entries(known).filter(([, value]) => ['string', 'number'].includes(typeof value)))
}

const screensWithoutUser = ['signup', 'login', 'first_login']

/** Usage analytics, only of the productive environment. The parameters are extended in place. */
export function logEvent(event: string, screen: string | null, params: Record<string, unknown>): void {
  if (globalConfig.web || globalConfig.debug || globalConfig.initialMode !== 'prod') return
  if (!event || !screen || !params) return
  quietly(() => {
    const user = getCurrentUser()
    analytics.setScreen(screen)
    analytics.setUserId(String(user?.id ?? 'unknown'))
    params.tipo_licencia = !user || screensWithoutUser.includes(screen) ? 'unknown' : planOf(user)
    params.app_version ??= globalConfig.app_version
    analytics.logEvent(event, params)
    const purposes = { analytics_storage: true, ad_storage: false, ad_user_data: false, ad_personalization: false }
    analytics
      .setEnabled(true)
      .then(() => analytics.setConsent(purposes))
      .catch(() => {})
  })
}

function planOf(user: Parameters<typeof activeCompanyOf>[0]): 'Corporate' | 'Free' {
  const company = activeCompanyOf(user)
  return company && Number(company.license_id) !== 1 ? 'Corporate' : 'Free'
}

/** Nobody's work fails because of a report about it. */
function quietly(report: () => void): void {
  try {
    report()
  } catch {
    // There is nowhere left to report this.
  }
}

/** Silences the console for as long as `debug` is off. */
export function overrideConsoleLog(): void {
  for (const kind of ['log', 'error', 'warn'] as const) {
    const write = console[kind].bind(console)
    console[kind] = (...args: unknown[]) => {
      if (globalConfig.debug) write(...args)
    }
  }
}
