import { file_manager } from '../src/core/files/file_manager'
import type { Expense } from '../src/core/records/expense'
import { loadKeyValues } from '../src/core/storage'
import { openAccount, openRecords } from './records'
import { addStyles } from './styles'

/**
 * What the app does with a change, with nothing but the browser's own calls: the same requests, each answer to a change kept
 * by itself, and the same screen. And what a form leaves on a phone without a network.
 */
interface Request {
  method: string
  path: string
  query: Record<string, string>
  headers: Record<string, string>
  body?: Record<string, unknown>
}

await loadKeyValues()
await file_manager.initialize()
const { entries } = await openAccount()
const records = await openRecords()
const picture = new Blob([new Uint8Array(300_000)], { type: 'image/jpeg' })

function bodyOf({ headers, body }: Request): BodyInit | undefined {
  if (!headers['content-type']?.startsWith('multipart')) return body && JSON.stringify(body)
  const form = new FormData()
  for (const [name, value] of Object.entries(body ?? {}))
    form.append(name, typeof value === 'object' ? JSON.stringify(value) : String(value))
  form.append('ticket', picture)
  return form
}

async function send(request: Request): Promise<void> {
  const { method, path, query, headers } = request
  const body = method === 'GET' ? undefined : bodyOf(request)
  const answer = await fetch(`${path}?${new URLSearchParams(query)}`, {
    method,
    body,
    headers: {
      authorization: `Bearer ${entries.get('token')}`,
      company: headers.company ?? '',
      ...(typeof body === 'string' && { 'content-type': 'application/json' }),
    },
  })
  // Some have none.
  const text = await answer.text()
  const { data = null } = text ? JSON.parse(text) : {}
  if (method !== 'GET') await records.write('files', `bare ${path}`, JSON.stringify(data))
}

/** What a change has led to: the requests that it took, and the screen that its user sees then. */
interface Change {
  requests: Request[]
  screen: string
  styles: string[]
}

async function repeat({ requests, screen, styles }: Change): Promise<void> {
  await Promise.all(styles.filter((href) => !document.querySelector(`link[href="${href}"]`)).map(addStyles))
  for (const request of requests) await send(request)
  const content = document.querySelector('.global-content')!
  content.innerHTML = screen
  // Lays the page out now, not when the browser finds time for it.
  void content.scrollHeight
}

/** Expenses with photos, waiting for the server. */
async function addPhotos(count: number): Promise<void> {
  const now = Date.now()
  const made = Array.from({ length: count }, (_, index) => `localId_${now + index}`)
  for (const id of made) await file_manager.saveImageOnLocalFS(`${id}.jpg`, picture)
  await file_manager.changeJSONInFile<Expense>('tickets', (expenses) => {
    const { _id, id, alerts, remote_path, remote_uri, ...like } = expenses.find(({ type_id }) => type_id === 0)!
    const waiting = made.map((_id) => ({ ...like, _id, local_path: `file:///${_id}.jpg`, unsync: true }) as Expense)
    return [...waiting, ...expenses]
  })
}

Object.assign(window, { repeat, addPhotos })
document.body.insertAdjacentHTML('beforeend', '<p class="ready">Ready</p>')
