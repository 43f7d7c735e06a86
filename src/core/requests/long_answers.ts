import { chunk } from 'lodash-es'
import { breathe, inSlices } from '../../platform/slices'
import { readJSON } from '../read_json'

/** Characters that are parsed at once. */
const size = 100_000

/**
 * Parses a list as it comes. Where one of its records ends, the next begins like the first; so may one that lies in another
 * record, but what is cut there is no JSON, and waits for more. Also gives the text that is left.
 */
export async function readListBitByBit({ body }: Response): Promise<[data: unknown, text: string]> {
  const reader = body?.getReader()
  const decoder = new TextDecoder()
  const records: unknown[] = []
  let [head, text, enough] = ['', '', size]
  for (let part = await reader?.read(); part && !part.done; part = await reader!.read()) {
    text += decoder.decode(part.value, { stream: true })
    while (text.length > enough) {
      if (!head) {
        head = /^\{("\w+":"\w*",)*"data":\[(?=\{)/.exec(text)?.[0] ?? ''
        text = text.slice(head.length)
      }
      const next = `},${text.slice(0, text.indexOf(':'))}`
      const end = head ? text.lastIndexOf(next, enough) + 1 : 0
      const some = end > 0 && readJSON(`[${text.slice(0, end)}]`)
      if (some) {
        records.push(...some)
        text = text.slice(end + 1)
      }
      enough = some ? size : enough * 2
      await breathe()
    }
  }
  text = head + text + decoder.decode()
  const answer = readJSON(text)
  return [records.length > 0 && answer ? { ...answer, data: [...records, ...answer.data] } : answer, text]
}

/** Brings thousands of records into their shape, some at a time. */
export async function readInSlices<T extends { data: unknown[] }>(answer: T, read: (some: T) => T): Promise<T> {
  const inShape = await inSlices(chunk(answer.data, 100), (data) => read({ ...answer, data }).data)
  return { ...answer, data: inShape.flat() }
}
