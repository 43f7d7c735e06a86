import type { Expense } from '../../src/core/records/expense.ts'
import { caller } from '../access.ts'
import { notFound } from '../answers.ts'
import type { Call, Requests } from '../call.ts'
import { receipt } from '../receipts/receipt.ts'
import type { State } from '../state.ts'

function shown(call: Call): Response {
  caller(call)
  const { name } = call.params
  return picture(call.state.pictures.find((one) => one.name === name) ?? printed(call, name))
}

const picture = ({ bytes, type }: { bytes: Uint8Array; type: string }) =>
  new Response(new Uint8Array(bytes), { headers: { 'content-type': type } })

/** For who has none to photograph. */
function anyReceipt({ state }: Call): Response {
  const expense = state.expenses.find(({ ocr }) => ocr)
  if (!expense) throw notFound()
  return picture({ type: 'image/png', bytes: receipt(expense, 0) })
}

export const pictures: Requests = {
  'GET /api/pictures/:name': shown,
  /** The extraction service's pictures. */
  'GET /api/storage/pictures/:name': shown,
  'GET /sandbox/receipt.png': anyReceipt,
}

/** The sample's receipts are drawn when somebody looks at them. */
function printed({ state }: Call, name = '') {
  const pagesOf = ({ remote_uri, images }: Expense) => [remote_uri, ...(images ?? []).map((page) => page.remote_uri)]
  const expense = state.expenses.find((one) => pagesOf(one).includes(`/api/pictures/${name}`))
  if (!expense) throw notFound()
  return { type: 'image/png', bytes: receipt(expense, name.endsWith('-0.jpg') ? 0 : 1) }
}

/** One picture comes as "ticket", the pages of several as "ticket_0", "ticket_1" ... They replace all that were there. */
export function keepPictures({ uploads, state }: Call, expense: Expense): void {
  const pages = Object.entries(uploads).filter(([key]) => /^ticket(_\d+)?$/.test(key))
  if (pages.length === 0) return
  state.pictures = state.pictures.filter(({ name }) => !name.startsWith(`${expense._id}-`))
  const images = pages.map(([, { type, bytes }], page) => {
    const name = `${expense._id}-${page}.jpg`
    state.pictures.push({ name, type, bytes })
    return {
      // The phone names the pages of a receipt alike, but for their number.
      local_path: expense.local_path?.replace(/_0(\.\w+)$/, `_${page}$1`),
      remote_path: `receipts/${name}`,
      remote_uri: `/api/pictures/${name}`,
    }
  })
  const { remote_path, remote_uri } = images[0]!
  Object.assign(expense, { remote_path, remote_uri, images: images.length > 1 ? images : null })
}

/** Pictures that came before the expense, for their reading: the expense only names them. */
export function picturesNamed({ pictures }: State, sent: Partial<Expense>): Partial<Expense> {
  const isThere = ({ remote_uri }: Pick<Expense, 'remote_uri'>) =>
    pictures.some(({ name }) => name.startsWith('read') && remote_uri?.endsWith(`/${name}`))
  if (!isThere(sent)) return {}
  const { remote_path, remote_uri, images } = sent
  return { remote_path, remote_uri, images: images?.every(isThere) ? images : null }
}
