import { RECONCILED_BY_CARD } from '../core/config/expenses'
import { globalConfig } from '../core/config/global'
import type { Expense } from '../core/records/expense'
import { dayjs } from '../ui/dates'

/** A company-card expense that is reconciled: deleted, it loses its picture and stays. */
export const isReconciledByCard = ({ conciliation_status }: Pick<Expense, 'conciliation_status'>) =>
  conciliation_status === RECONCILED_BY_CARD

/** Turns a company-card expense back into one without a picture; changes the given record. */
export const resetZelCardExpense = (expense: Expense): Expense =>
  Object.assign(expense, {
    status_id: globalConfig.tickets.status.expense_zel_card_no_photo,
    category_id: -1,
    ocr: null,
    local_path: null,
    remote_path: null,
    remote_uri: null,
    description: null,
    report_id: null,
    type_id: null,
    name: null,
    ticket_num: null,
    updatedAt: dayjs().format('YYYY-MM-DD HH:mm:ss'),
  })
