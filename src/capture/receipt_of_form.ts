import type { Expense, ExpenseImage } from '../core/records/expense'
import { modules } from '../core/registry'

/** What the picture at the top of a form is drawn from. */
interface PictureData {
  ticket: Partial<Expense>
  /** The pages, when there are several. */
  images?: ExpenseImage[] | null
  selected_report?: { status_id?: number | string | null } | null
  /** An approver looks at it. */
  noEditableExpense?: boolean
}

/** A picture that was taken elsewhere has none on this phone. */
const fileName = (path?: string | null): string => path?.slice(path.lastIndexOf('/') + 1) ?? ''

/** The pages of a form's receipt, each with its file on the phone and its address on the server. */
export function receiptOf({ ticket, images, selected_report, noEditableExpense }: PictureData) {
  const own = ticket.local_path || ticket.remote_uri ? [ticket as ExpenseImage] : []
  const pages = images && (images.length > 1 || own.length === 0) ? images : own
  const { locked_for_edit, id, department_id } = ticket
  return {
    pages: pages.map(({ local_path, remote_uri }) => ({ name: fileName(local_path), url: remote_uri ?? '' })),
    mayAdd:
      !noEditableExpense &&
      modules.expenseController.canEditExpense(selected_report?.status_id, locked_for_edit, id, department_id),
  }
}

/** One page for each expense: the address of its receipt, and the expense's id where it is known. */
export const receiptsOf = (addresses: string[], ids?: string[]) =>
  addresses.map((url, place) => ({ url, index: ids?.[place] }))
