/*
 * Keeps a record of signed documents in `state.documents`, counting pages without storing
 * pictures. `signPicture` opens a document and answers its id; `concatImage` adds pages under that
 * id until one is marked as the last, and then the name counts as signed.
 */
import { caller } from '../access.ts'
import { notFound } from '../answers.ts'
import type { Requests } from '../call.ts'

/** Signed documents, made of the pictures page by page. */
export const signing: Requests = {
  'HEAD /api/sign/isPictureSigned/:name': (call) => {
    caller(call)
    if (!call.state.documents.some((one) => one.name === call.params.name && one.complete)) throw notFound()
    return {}
  },

  'POST /api/sign/signPicture': (call) => {
    caller(call)
    const { FullName: name, isEndOfFile: complete } = call.fields.jsonDataSource.Document
    const id = `d${call.state.documents.length + 1}`
    call.state.documents = call.state.documents.filter((one) => one.name !== name)
    call.state.documents.push({ id, name, pages: 1, complete })
    return { IdDocument: id }
  },

  'POST /api/sign/concatImage': (call) => {
    caller(call)
    const { Id, isEndOfFile } = call.fields.document
    const document = call.state.documents.find((one) => one.id === Id)
    // A complete document takes no more pages.
    if (!document || document.complete) throw notFound()
    document.pages += 1
    document.complete = isEndOfFile
    return {}
  },
}
