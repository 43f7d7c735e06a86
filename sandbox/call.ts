import type { Body } from './body.ts'
import type { State } from './state.ts'
import type { Tokens } from './tokens.ts'

/** One request on its way to the code that answers it. */
export interface Call extends Body {
  method: string
  path: string
  /** What stood at the `:names` of the request table. */
  params: Record<string, string>
  // biome-ignore lint/suspicious/noExplicitAny: texts, and lists for names that end in "[]"
  query: Record<string, any>
  headers: Record<string, string | undefined>
  /** Host and port as the client wrote them. */
  host: string
  state: State
  tokens: Tokens
}

/** Answers to "METHOD /path/:name": a value goes out as JSON, a `Response` as it stands. */
export type Requests = Record<string, (call: Call) => unknown>
