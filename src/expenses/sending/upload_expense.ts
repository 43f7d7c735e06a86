import { omit, pick, union } from 'lodash-es'
import { activeEnvironment, apiPath, globalConfig } from '../../core/config/global'
import { logError } from '../../core/logging'
import type { Alert } from '../../core/records/alert'
import type { Expense } from '../../core/records/expense'
import { modules } from '../../core/registry'
import { failureOf, isDenied } from '../../core/requests/answers'
import { withParams } from '../../core/requests/with_params'
import { expenseModel } from '../../core/state_models'
import { alertRelations, expenseRelations } from './alert_relations'
import { isLocal } from './expense_ids'
import { formOf, hasNewPicture, pagesOf } from './expense_pictures'
import { fieldsOf, laidOver, ofPhone } from './own_changes'

export type Send = (method: string, path: string, body: unknown, timeout?: number) => Promise<Expense>

const { types, status, country_statuses } = globalConfig.tickets

const withAlerts = (path: string): string =>
  withParams(path, alertRelations().length > 0 ? { with: alertRelations().join() } : {})

const isFromRobot = ({ source }: Expense) => source === 'SOURCE_MAIL_ROBOT'

/** Its picture confirms a receipt; until then it is pending. */
function statusToSend(expense: Expense): number {
  const { type_id, local_path, remote_path, status_before = expense.status_id } = expense
  const type = Number(type_id)
  // Its report has changed, not the expense: no form has saved it.
  if (expense.status_before === undefined && !isLocal(expense)) return expense.status_id
  // Cancelled and merged expenses stay what they are, whatever is changed in them.
  if (status_before === status.cancelado || status_before === status.merged) return status_before
  if (type === types.km || ((local_path || remote_path) && !isFromRobot(expense))) return status.confirmado
  if (Object.values(country_statuses).flat().includes(status_before)) return status_before
  if (isFromRobot(expense)) return status.confirmado
  // One that needs a picture waits for it.
  if (type === types.dieta) return expense.status_before ?? status.confirmado
  return status.pendiente
}

/**
 * The expense as the server has it now: others may have changed it since. Nothing where it may not be read: it may still be
 * changed, and the answer to that decides. Without an answer from the service itself, the change waits.
 */
async function recordNow(id: string, send: Send): Promise<Expense | undefined> {
  try {
    return await send('GET', withParams(apiPath('ticket', id), { with: expenseRelations() }), undefined)
  } catch (failure) {
    if (isDenied(failure) && failureOf(failure).status !== 404) return undefined
    throw failure
  }
}

/** What the phone has changed, laid over the server's record. */
async function withOthersChanges(expense: Expense, send: Send): Promise<Expense> {
  const record = !isLocal(expense) && expense.changed && (await recordNow(expense._id, send))
  return record ? laidOver(record, expense) : expense
}

/** The documents of the server's record, with those that were added to the expense or taken from it on the phone. */
function documentsOf(record: Expense, expense: Expense): Expense['attachments'] {
  const own = Object.keys(fieldsOf(pick(expense, 'attachments')))
  return laidOver(record, { ...expense, changed: union(expense.changed, own) }).attachments
}

/**
 * Sends an expense that was made or changed on the phone, its pictures with it, and resolves with the server's record.
 * A picture goes first, with the whole record; as soon as the server has them, `keepAnswer` notes its id: what follows
 * may still fail, and must not send them again.
 */
export async function uploadExpense(
  onPhone: Expense,
  send: Send,
  keepAnswer: (stored: Expense) => Promise<unknown>,
): Promise<Expense> {
  const expense = await withOthersChanges(onPhone, send)
  const isNew = isLocal(expense)
  const method = isNew ? 'POST' : 'PUT'
  const path = isNew ? apiPath('ticket') : apiPath('ticket', expense._id)
  const alerts = expenseModel.mapAlerts(expense.alerts ?? [])
  const record = { ...omit(expense, '_id', ofPhone), status_id: statusToSend(expense) }

  if (![onPhone, expense].every(hasNewPicture)) {
    const answer = await send(method, withAlerts(path), { ...record, alerts })
    sign(expense)
    return finished(answer)
  }

  const { form, pages } = await formOf(record, method)
  const stored = await send('POST', path, form, pages * activeEnvironment().timeout)
  sign(expense)
  await keepAnswer(stored)
  const isWithdrawn = ({ id }: Alert) => alerts.some((alert) => alert.id === id && alert.deleted_at)
  const now = (await recordNow(stored._id, send)) ?? stored
  const there = now.alerts?.filter((alert) => !isWithdrawn(alert))
  const complete = {
    ...now,
    alerts: alerts.filter((alert) => alert.id || !isKnown(alert, there)),
    ...(expense.attachments?.length ? { attachments: documentsOf(now, expense) } : {}),
  }
  return finished(await send('PUT', withAlerts(apiPath('ticket', stored._id)), complete))
}

/** The mail robot has its own signed. */
const picturesToSign = (expense: Expense): string[] => (isFromRobot(expense) ? [] : pagesOf(expense))

/** Before they go up: whatever becomes of the answers, their pictures are signed. */
export async function notePictures(expenses: Expense[]): Promise<void> {
  const receipts = expenses.map(picturesToSign).filter((pictures) => pictures.length > 0)
  if (receipts.length > 0) await modules.expensePicController.noteUnsigned(receipts)
}

/** Only now: the question whether it is signed is never repeated when the token has expired. */
function sign(expense: Expense): void {
  const pictures = picturesToSign(expense)
  if (pictures.length === 0) return
  modules.expensePicController.signReceipt(pictures).catch((error) => logError(error, 'SAVING_TICKET_ERROR_4'))
}

/** The server finds some by itself. */
const isKnown = (alert: Partial<Alert>, there: Alert[] | null | undefined) =>
  there?.some((one) => one.alert_types_company_id === alert.alert_types_company_id)

/** The notification that asked for the expense's photo has been answered. */
function notePicture(id: string): void {
  modules.pushNotificationsRepository
    .updateZelCardPushNotification(id)
    .catch((error) => logError(error, 'UPDATING_ZEL_CARD_PUSH_NOTIFICATION_ERROR'))
}

function finished(expense: Expense): Expense {
  void modules.ocr.saveIksToAPI(expense)
  if (expense.local_path) notePicture(expense._id)
  return expense
}
