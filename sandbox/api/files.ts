/*
 * Keeps uploaded documents in the state and hands out those attached to an expense. An upload
 * answers with a generated name, and `document` finds the file again when an attachment's `route`
 * equals that name. Without such a file it makes a PDF or a receipt picture from the expense's
 * data.
 */
import { randomUUID } from 'node:crypto'
import type { Expense, ExpenseAttachment } from '../../src/core/records/expense.ts'
import { invalid, message } from '../answers.ts'
import type { Requests } from '../call.ts'
import { pdf } from '../pdf.ts'
import { receipt } from '../receipts/receipt.ts'
import type { State } from '../state.ts'
import { checkServiceToken } from './service_tokens.ts'

/**
 * These are also the only types that an upload may have; one without an ending here is refused.
 */
const endings: Record<string, string> = {
  'application/pdf': 'pdf',
  'application/xml': 'xml',
  'text/xml': 'xml',
  'image/png': 'png',
  'image/jpeg': 'jpg',
}

/** The store for documents that people attach to expenses; it belongs to the extraction service. */
export const files: Requests = {
  'POST /sandbox/extraction/:region/dextano/files/file': (call) => {
    checkServiceToken(call, 'attachments')
    const { file } = call.uploads
    const ending = endings[file?.type ?? '']
    if (!file || !ending) throw invalid({ file: [message.wrong] })
    // The random id keeps two uploads of the same file apart.
    const name = `attachments/f-${randomUUID()}.${ending}`
    call.state.files.push({ ...file, name })
    return { resource: name }
  },

  'DELETE /sandbox/extraction/:region/dextano/files/file': (call) => {
    checkServiceToken(call, 'attachments')
    // The request names the file without folder and ending: `f-12` stands for
    // `attachments/f-12.pdf`. An id that matches nothing removes nothing and raises no error.
    call.state.files = call.state.files.filter(({ name }) => idOf(name) !== call.fields.id)
  },
}

const idOf = (path: string) => path.slice(path.lastIndexOf('/') + 1).replace(/\.\w+$/, '')

/** An attached document; those of the sample are made when somebody opens them. */
export function document({ files }: State, { id, type, route }: ExpenseAttachment, expense: Expense): Response {
  const file = files.find(({ name }) => name === route)
  if (file) return answer(file.bytes, file.type)
  if (type === 'ATTACHMENTS_PDF')
    return answer(pdf([id, '', expense.name ?? '', `${expense.amount} EUR`]), 'application/pdf')
  return answer(receipt(expense), 'image/png')
}

const answer = (bytes: Uint8Array, type: string) =>
  new Response(new Uint8Array(bytes), { headers: { 'content-type': type } })
