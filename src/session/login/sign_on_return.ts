/** An identity provider's login that has led to nothing. */
export class SignOnFailure extends Error {
  override name = 'SignOnFailure'

  constructor(
    readonly code: 'SSO_ERROR' | 'UNEXPECTED',
    /** With "SSO_ERROR", a text key when there is something to tell the user. */
    readonly reason: unknown,
  ) {
    super(`${code}: ${reason}`)
  }
}

/** What an identity provider's login has led to, as its link tells it. */
export type SignOnReturn = { access_token: string; refresh_token?: string } | SignOnFailure

export const isSignOnReturn = (url: string): boolean => /authError|authSuccess.*h=/.test(url)

/** The text between the first and the next occurrence of a marker. */
const textAfter = (marker: string, text = ''): string | undefined => text.split(marker)[1]

const failure = (reason: string) => new SignOnFailure('SSO_ERROR', reason)

/** The tokens follow a separator that only the service and the app know. */
export function readSignOnReturn(url: string, separator: string): SignOnReturn {
  if (url.includes('authError')) {
    return failure(textAfter('reason=', url) === 'notfound' ? 'lang-user-not-found' : 'lang-login-error')
  }
  try {
    const credentials = textAfter(separator, textAfter('h=', url))
    if (credentials === undefined) return failure('H not found')
    const [access, refresh] = atob(credentials).split('&')
    const access_token = textAfter('t=', access)
    if (!access_token) return failure('& or T not found')
    return { access_token, refresh_token: textAfter('r=', refresh) }
  } catch (reason) {
    return new SignOnFailure('UNEXPECTED', reason)
  }
}
