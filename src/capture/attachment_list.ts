import { groupBy } from 'lodash-es'
import { globalConfig } from '../core/config/global'
import { features } from '../core/features'
import type { Expense, ExpenseAttachment } from '../core/records/expense'
import { modules } from '../core/registry'
import { expenseModel } from '../core/state_models'
import { app_history } from '../navigation/history'

/** Added by a person; whatever else there is came with the expense. */
export const GENERIC_ATTACHMENT = 'GENERIC'

const types: Record<string, string | undefined> = {
  'application/pdf': 'ATTACHMENTS_PDF',
  'application/xml': 'ATTACHMENTS_XML',
  'text/xml': 'ATTACHMENTS_XML',
  'image/jpeg': 'ATTACHMENTS_JPEG',
  'image/jpg': 'ATTACHMENTS_JPG',
  'image/png': 'ATTACHMENTS_PNG',
}

/** Nothing for a file that can't be attached. */
export const getTypeConstantByMimeType = (mimeType: string): string | undefined => types[mimeType]

/** The stored expense on the form, if the server knows it: only then does it have an id. */
export function storedExpense(): Expense | undefined {
  const expense = expenseModel.getData('current_expense_from_json')
  return expense?.id ? expense : undefined
}

/** The documents as the form has them; they are saved with it. */
export const workingList = (): ExpenseAttachment[] =>
  expenseModel.getData('attachments') ?? expenseModel.getData('current_expense_from_json')?.attachments ?? []

export const isSame = (one: ExpenseAttachment, id: string, type: string): boolean => one.id === id && one.type === type

const nameOf = ({ route }: ExpenseAttachment) => route.slice(route.lastIndexOf('/') + 1)

/** Without its ending; nothing is left of a name that has none. */
export const idOf = (route: string): string => {
  const name = route.slice(route.lastIndexOf('/') + 1)
  return name.slice(0, Math.max(name.lastIndexOf('.'), 0))
}

function entryOf(attachment: ExpenseAttachment, mayChange: boolean) {
  const { id, type, attachment_category } = attachment
  const name = nameOf(attachment)
  const dot = name.lastIndexOf('.')
  const isGeneric = attachment_category === GENERIC_ATTACHMENT
  const expenseId = storedExpense()?.id ?? modules.expenseController.getExternalSourceExpenseId()
  return {
    id,
    type,
    name,
    label: dot < 0 ? name : name.slice(0, dot),
    extension: dot < 0 ? `.${type.slice(type.lastIndexOf('_') + 1).toLowerCase()}` : name.slice(dot),
    note: `lang-${type.toLowerCase()}`,
    expenseId,
    isDownloadable:
      !isGeneric || (!modules.expenseController.comesFromAnRobotExpense() && storedExpense() !== undefined),
    isDeletable: isGeneric && mayChange,
  }
}

/** What the list of documents shows: alike ones together, and only what may be done. */
export function attachmentsShown() {
  const hasFeature = features.hasFeature(features.ATTACHMENTS_FEATURE)
  const isOwn = !app_history.isInMyTeamExpenseDetail()
  const mayChange = isOwn && hasFeature && (expenseModel.getData('selected_report')?.status_id ?? 0) === 0
  const attachments = Object.values(groupBy(workingList(), 'type'))
    .flat()
    .map((attachment) => entryOf(attachment, mayChange))
  const hasRoom = attachments.length < globalConfig.tickets.attachments.limit
  const text = hasRoom ? 'lang-add-new-attachment-text' : 'lang-download-attachment-text'
  return {
    attachments,
    text: hasFeature && isOwn ? text : 'lang-add-new-attachment-text-no-feature',
    mayAdd: mayChange && hasRoom,
  }
}
