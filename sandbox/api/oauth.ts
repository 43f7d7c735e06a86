/*
 * Exchanges a password, a second-step code or a refresh token for access tokens. The client is
 * matched to a host before the grant type is looked at, and a password login must come from a user
 * of that host. Two-factor users first get a temporary token and return with it and their code;
 * both ways end in `tokensFor`, which notes the login time.
 */
import { hostName } from '../access.ts'
import { inactive, Refusal } from '../answers.ts'
import type { Call, Requests } from '../call.ts'
import { type Person, personBy, utc } from '../state.ts'
import { hostOfClient } from './hosts.ts'

const attempts = 5
const code = '123456'

/** Token grants. Their failures say what went wrong in `error`. */
export const oauth: Requests = {
  'POST /oauth/token': (call) => {
    const { grant_type } = call.fields
    const host = hostOfClient(call)
    if (!host) throw refused('invalid_client', 401)
    if (grant_type === 'password') return logIn(call, host)
    if (grant_type === '2fa') return enterCode(call)
    if (grant_type === 'refresh_token') {
      return call.tokens.refresh(call.fields.refresh_token, hostName(call), call.state.token_seconds)
    }
    throw refused('unsupported_grant_type')
  },

  'POST /api/auth/resend-code': ({ state, fields }) => {
    if (!personBy(state, fields.email) || !fields.token) throw refused('invalid_token')
    return { status: 'ok' }
  },
}

function logIn(call: Call, host: Person['host']) {
  const { username, password } = call.fields
  const user = personBy(call.state, username)
  // These cases share the error of a wrong password, but carry no hint and count no failure.
  if (!user || user.host !== host || user.login === 'sign-on') throw refused('invalid_grant')
  // Checked before the password, so after five failures even the right one is refused.
  if (user.failed_logins >= attempts) throw refused('LoginErrorLimitExceededException', 429)
  if (user.password !== password) {
    user.failed_logins += 1
    // The hint tells how many tries are left: 3 after the second failure. The fifth leaves 0 and
    // already gets the 429.
    const left = attempts - user.failed_logins
    throw left > 0 ? refused('invalid_grant', 400, left) : refused('LoginErrorLimitExceededException', 429)
  }
  // The right password clears the count even if the account is then refused for its status.
  user.failed_logins = 0
  if (user.status_id === 0) throw new Refusal(403, { errors: { code: 'VALIDATION_ERROR' } })
  if (!user.active) throw inactive()
  return user.login === 'two-factor' ? { token_type: '2fa', token: temporaryToken(user) } : tokensFor(call, user)
}

function enterCode(call: Call) {
  const { token, code: entered } = call.fields
  const user = call.state.users.find((one) => temporaryToken(one) === token)
  if (!user) throw refused('invalid_token')
  if (!entered) throw refused('required_code')
  if (entered !== code) throw refused('invalid_code')
  return tokensFor(call, user)
}

function tokensFor(call: Call, user: Person) {
  user.last_login_date = utc()
  return call.tokens.issue({ sub: user.id, host: hostName(call) }, call.state.token_seconds)
}

const temporaryToken = (user: Person) => `two-factor-${user.id}`

const refused = (error: string, status = 400, hint?: number) => new Refusal(status, { error, message: error, hint })
