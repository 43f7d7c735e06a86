import { globalConfig } from '../config/global'
import { getDelegateeId } from '../current_user'
import { keyValues } from '../storage'
import { type Headers, sentHeaders } from './http'

/** For answers too large to take in one piece. Neither a refresh nor the session's end follows a refusal. */
export async function sendStreamed<T>(method: string, url: string, headers?: Headers, data?: unknown): Promise<T> {
  const token = keyValues.getItem('token')
  const answer = await fetch(url, {
    method,
    headers: sentHeaders({
      'Content-Type': 'application/json',
      'X-Stream': 'true',
      AppVersion: globalConfig.app_version,
      ...headers,
      ...(token && { Authorization: `Bearer ${token}` }),
      delegatee: getDelegateeId() ?? headers?.delegatee,
    }) as Record<string, string>,
    body: data ? JSON.stringify(data) : undefined,
  })
  if (!answer.ok) throw { status: answer.status, statusText: answer.statusText }
  const text = answer.body ? await readAll(answer.body) : await answer.text()
  return JSON.parse(text || '{}')
}

async function readAll(stream: ReadableStream<Uint8Array>): Promise<string> {
  const reader = stream.getReader()
  const decoder = new TextDecoder()
  let text = ''
  for (let part = await reader.read(); !part.done; part = await reader.read()) {
    // A character can be cut in two between parts; the decoder keeps its first half.
    text += decoder.decode(part.value, { stream: true })
  }
  return text + decoder.decode()
}
