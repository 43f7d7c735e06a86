import { inTurn } from '../../platform/other_pages'
import { activeEnvironment, globalConfig } from '../config/global'
import { getLoginInfo } from '../current_user'
import { logError } from '../logging'
import { sessionAtWork } from '../session_at_work'
import { catchUp, keyValues, saved } from '../storage'
import { isUnanswered } from './answers'

const { network } = globalConfig

export interface Tokens {
  access_token?: string
  refresh_token?: string
}

interface Waiting {
  go: () => void
  fail: (failure: unknown) => void
}

let waiting: Waiting[] = []

/** Runs one of the two when the refresh that is under way has ended. */
export function waitForRefresh(go: Waiting['go'], fail: Waiting['fail']): void {
  waiting.push({ go, fail })
}

function releaseWaiting(): void {
  for (const { go } of takeWaiting()) go()
}

function failWaiting(failure: unknown): void {
  for (const { fail } of takeWaiting()) fail(failure)
}

function takeWaiting(): Waiting[] {
  const taken = waiting
  waiting = []
  return taken
}

/** What the server wants for new tokens. A user who signs on elsewhere has a client of their own. */
function refreshFields() {
  const { auth } = activeEnvironment()
  const login = getLoginInfo()
  return {
    grant_type: 'refresh_token',
    client_id: login?.client_id ?? auth.client_id,
    client_secret: login?.secret_id ?? auth.client_secret,
    scope: auth.default_scope,
    refresh_token: keyValues.getItem('refresh_token'),
  }
}

/**
 * Exchanges the stored tokens for new ones and lets the waiting requests go on. To be called only while no refresh
 * runs (`refreshing_token`). `endSession` runs when the service refuses new ones, unless the session has changed
 * meanwhile: then neither the answer nor its failure concerns the session that runs now. Where no answer comes, in a
 * tunnel, the tokens stay good for another try.
 */
export async function refreshTokens(
  ask: (fields: ReturnType<typeof refreshFields>) => Promise<Tokens | undefined>,
  endSession: (failure: unknown) => void,
): Promise<void> {
  network.refreshing_token = true
  const fields = refreshFields()
  const from = keyValues.getItem('token')
  const isSameSession = () => keyValues.getItem('refresh_token') === fields.refresh_token
  const exchange = async () => {
    if (!fields.refresh_token) throw new Error('No Refresh Token Found')
    const answer = await ask(fields)
    if (!answer?.access_token || !answer.refresh_token) throw new Error('The answer holds no new tokens')
    if (!isSameSession()) throw new Error('The session has ended')
    keyValues.setItem('token', answer.access_token)
    keyValues.setItem('refresh_token', answer.refresh_token)
    await saved().catch((error) => logError(error, 'SAVING_TOKENS_ERROR'))
  }
  try {
    // A refresh token works once, and other pages of the app hold the same one.
    await inTurn('tokens', async () => (await isRefreshedElsewhere(from)) || exchange())
  } catch (failure) {
    network.refreshing_token = false
    failWaiting(failure)
    if (isSameSession() && !isUnanswered(failure)) endSession(failure)
    throw failure
  }
  network.refreshing_token = false
  releaseWaiting()
}

/** Whether another page has got a new one in place of this token. */
async function isRefreshedElsewhere(from: string | null): Promise<boolean> {
  const session = sessionAtWork()
  await catchUp(['account', 'delegatee_data', 'token', 'refresh_token']).catch((error) =>
    logError(error, 'READING_TOKENS_ERROR'),
  )
  session.throwIfAborted()
  const to = keyValues.getItem('token')
  return Boolean(to) && to !== from
}
