import { activeEnvironment, globalConfig } from '../config/global'
import { getDelegateeId } from '../current_user'
import { readJSON } from '../read_json'
import { keyValues } from '../storage'
import { type Headers, RequestFailure, sentHeaders } from './http'

/** For answers too large to take in one piece. Neither a refresh nor the session's end follows a refusal. */
export async function sendStreamed<T>(method: string, url: string, given?: Headers, data?: unknown): Promise<T> {
  const token = keyValues.getItem('token')
  const headers = sentHeaders({
    'Content-Type': 'application/json',
    'X-Stream': 'true',
    AppVersion: globalConfig.app_version,
    ...given,
    ...(token && { Authorization: `Bearer ${token}` }),
    delegatee: getDelegateeId() ?? given?.delegatee,
  })
  const request = { method, url, headers }
  const silence = limitSilence()
  try {
    const body = data ? JSON.stringify(data) : undefined
    const { signal } = silence
    const response = await fetch(url, { method, headers, body, signal, cache: 'no-store' })
    const text = response.body ? await readAll(response.body, silence.heard) : await response.text()
    const { status, statusText } = response
    const answer = { status, statusText, url: response.url, headers: {}, data: text ? readJSON(text) : {} }
    if (!response.ok || answer.data === undefined) throw new RequestFailure(request, answer)
    return answer.data
  } catch (cause) {
    throw cause instanceof RequestFailure ? cause : new RequestFailure(request, undefined, cause)
  } finally {
    silence.end()
  }
}

/** However long the answer takes, no pause in it may take longer than another request. */
function limitSilence() {
  const controller = new AbortController()
  const giveUp = () => controller.abort(new DOMException('Nothing more has come', 'TimeoutError'))
  const wait = () => setTimeout(giveUp, activeEnvironment().timeout)
  let limit = wait()
  const end = () => clearTimeout(limit)
  const heard = () => {
    end()
    limit = wait()
  }
  return { signal: controller.signal, heard, end }
}

async function readAll(stream: ReadableStream<Uint8Array>, heard: () => void): Promise<string> {
  const reader = stream.getReader()
  const decoder = new TextDecoder()
  let text = ''
  for (let part = await reader.read(); !part.done; part = await reader.read()) {
    heard()
    // A character can be cut in two between parts; the decoder keeps its first half.
    text += decoder.decode(part.value, { stream: true })
  }
  return text + decoder.decode()
}
