/*
 * Resets a card's expense, merges a receipt into an invoice and opens attachments. The first two
 * get their expenses from `changeable` and `deletable`, so the checks of owner, permission and
 * report come before any change. Opening an attachment needs only the right to see the expense.
 */
import { caller, maySee } from '../access.ts'
import { invalid, message, notFound, ok, unauthorized } from '../answers.ts'
import type { Requests } from '../call.ts'
import { touch } from '../state.ts'
import { changeable, deletable, named, stored } from './expenses.ts'
import { document } from './files.ts'

/** What can be done with an expense besides changing it. */
export const expenseActions: Requests = {
  /** Gives a company card's expense back to its movement: as it was before its picture. */
  'POST /api/expenses/:id/actions/restore-zel-card-expense': (call) => {
    // The expense stays, yet the stricter check for deleting applies, so a locked one can't be
    // reset.
    const expense = deletable(call)
    Object.assign(expense, {
      status_id: 4,
      category_id: -1,
      type_id: null,
      ocr: null,
      local_path: null,
      remote_path: null,
      remote_uri: null,
      description: null,
      report_id: null,
      name: null,
      ticket_num: null,
    })
    return stored(call, expense)
  },

  /** The receipt goes into the invoice, which keeps its own data. */
  'POST /api/expenses/:id/actions/merge-expense': (call) => {
    const invoice = changeable(call)
    // `deletable` finds its expense through `params.id`, so it gets a copy of the call with the
    // receipt's id there. The receipt must be deletable because the merge removes it.
    const receipt = deletable({ ...call, params: { id: String(call.fields.expense_to_merge) } })
    if (invoice === receipt || invoice.type_id !== 1 || receipt.type_id !== 0) {
      throw invalid({ expense_to_merge: [message.wrong] })
    }
    const { category_id, report_id, comments, local_path, remote_path, remote_uri, images } = receipt
    // Only null or undefined is filled; 0 or an empty text counts as the invoice's own data.
    invoice.category_id ??= category_id
    invoice.report_id ??= report_id
    invoice.comments ??= comments
    // The picture's fields move together, and only to an invoice without a picture, so paths of
    // two pictures never mix.
    if (!invoice.remote_uri) Object.assign(invoice, { local_path, remote_path, remote_uri, images, status_id: 1 })
    call.state.expenses = call.state.expenses.filter((one) => one !== receipt)
    touch(call.state, invoice.user_id)
    return ok()
  },

  'POST /api/expenses/:id/actions/download-attachment': (call) => {
    const expense = named(call)
    if (!maySee(caller(call), expense)) throw unauthorized()
    const { attachment_id, attachment_type } = call.fields
    const attached = expense.attachments?.find((one) => one.id === attachment_id && one.type === attachment_type)
    if (!attached) throw notFound()
    return document(call.state, attached, expense)
  },
}
