import { createHmac, randomUUID } from 'node:crypto'
import { Refusal, unauthenticated } from './answers.ts'

/** What an access token says of its holder. */
interface Claims {
  /** The user whose data it opens. */
  sub: number
  /** The host name that issued it; no other accepts it. */
  host: string
  /** In a delegated session: who really acts, and in which company. */
  delegatee?: number
  company?: number
  /** Of a single sign-on; the provider's logout asks for them. */
  session?: string
  uid?: string
}

interface Payload extends Claims {
  kind: 'access' | 'refresh'
  pair: string
  exp: number
}

const key = 'sandbox'
const encode = (value: unknown) => Buffer.from(JSON.stringify(value)).toString('base64url')
const sign = (text: string) => createHmac('sha256', key).update(text).digest('base64url')
const days = 24 * 60 * 60

/** Signed tokens, so that a phone stays logged in when the server restarts. */
export class Tokens {
  /** Pairs whose access token has run out, and pairs that were used up by a refresh. */
  private expired = new Set<string>()
  private used = new Set<string>()

  issue(claims: Claims, seconds: number) {
    const pair = randomUUID()
    return {
      token_type: 'Bearer',
      expires_in: seconds,
      access_token: this.token({ ...claims, kind: 'access', pair, exp: now() + seconds }),
      refresh_token: this.token({ ...claims, kind: 'refresh', pair, exp: now() + 30 * days }),
    }
  }

  /** The claims behind an "Authorization" header; refuses with 401. */
  check(authorization: string | undefined, host: string): Claims {
    const payload = this.read(authorization?.replace(/^Bearer /, ''))
    if (payload?.kind !== 'access' || payload.host !== host) throw unauthenticated()
    if (payload.exp < now() || this.expired.has(payload.pair) || this.used.has(payload.pair)) throw unauthenticated()
    return payload
  }

  /** A refresh token works once, and ends the access token that came with it. */
  refresh(token: string | undefined, host: string, seconds: number) {
    const payload = this.read(token)
    const good = payload?.kind === 'refresh' && payload.host === host && payload.exp > now()
    if (!good || this.used.has(payload.pair)) throw new Refusal(401, { message: 'The refresh token is invalid.' })
    this.used.add(payload.pair)
    const { kind, pair, exp, ...claims } = payload
    return this.issue(claims, seconds)
  }

  /** Lets an access token run out before its time. */
  expire(authorization: string | undefined): void {
    const payload = this.read(authorization?.replace(/^Bearer /, ''))
    if (payload) this.expired.add(payload.pair)
  }

  /** Ends a session: neither of its tokens works any longer. */
  end(authorization: string | undefined): void {
    const payload = this.read(authorization?.replace(/^Bearer /, ''))
    if (payload) this.used.add(payload.pair)
  }

  private token(payload: Payload): string {
    const text = `${encode({ alg: 'HS256', typ: 'JWT' })}.${encode(payload)}`
    return `${text}.${sign(text)}`
  }

  private read(token = ''): Payload | undefined {
    const [head, payload, signature] = token.split('.')
    if (!payload || sign(`${head}.${payload}`) !== signature) return undefined
    return JSON.parse(Buffer.from(payload, 'base64url').toString())
  }
}

const now = () => Math.floor(Date.now() / 1000)
