import { isEqual, omit, partition } from 'lodash-es'
import { activeEnvironment, apiPath, globalConfig } from '../core/config/global'
import { companyHeader } from '../core/current_user'
import { file_manager } from '../core/files/file_manager'
import { readList } from '../core/files/read_list'
import { logError } from '../core/logging'
import type { Expense } from '../core/records/expense'
import { notBuilt } from '../core/registry'
import { dataOf, failureOf } from '../core/requests/answers'
import { type Answer, apiProvider } from '../core/requests/api_provider'
import { withParams } from '../core/requests/with_params'
import { sessionAtWork } from '../core/session_at_work'
import { socket } from '../core/socket'
import { expenseModel } from '../core/state_models'
import { alertRelations } from './alert_relations'
import { downloadExpenses } from './download_expenses'
import { forgetSent, isAnswerMissing, noteSent, readSent } from './sent_expenses'
import { changeExpense, closedReportTest, isLocal, storedAs } from './unsent_expenses'

/** Has a document signed that holds these pictures. */
export const signPictures = socket<(pictures: Blob[], documentName: string) => unknown>(() => undefined)

const { km, dieta } = globalConfig.tickets.types
const { confirmado } = globalConfig.tickets.status

const withAlerts = (path: string): string =>
  withParams(path, alertRelations().length > 0 ? { with: alertRelations().join() } : {})

/** Sends all expenses that were made or changed offline, but those of closed reports. */
export async function uploadWaitingExpenses(): Promise<void> {
  const session = sessionAtWork()
  let timeouts = 0
  const send: Send = async (...request) => {
    if (sessionAtWork() !== session) throw new Error('The session has ended')
    try {
      const stored = await sendExpense(...request)
      timeouts = 0
      return stored
    } catch (failure) {
      if (failureOf(failure).isTimeout) timeouts += 1
      throw failure
    }
  }
  // They come back with the ids that the server has given them.
  if (isAnswerMissing(await readSent(), await readList('tickets'))) await downloadExpenses()

  const isTooLate = await closedReportTest()
  const onPhone = await readList<Expense>('tickets')
  const toSend = onPhone.filter((expense) => expense.unsync === true && !isTooLate(expense))
  await noteSent(toSend)
  const answered: Expense[] = []
  const go = async (expense: Expense) => {
    if (sessionAtWork() === session && (await upload(expense, send))) answered.push(expense)
  }
  const [withPicture, others] = partition(toSend, ({ local_path, remote_path }) => local_path && !remote_path)
  // Side by side on a slow line, every picture would run out of time, again and again. On a dead one the user would
  // wait for each of them.
  const oneByOne = async () => {
    for (const expense of withPicture) if (timeouts < 2) await go(expense)
  }
  await Promise.all([...others.map(go), oneByOne()])
  await forgetSent(answered)
}

/** False when nobody knows whether the server has it. A failed upload stays on the phone, for the next time. */
async function upload(expense: Expense, send: Send): Promise<boolean> {
  try {
    const stored = await uploadExpense(expense, send)
    await changeExpense([expense._id, stored._id], (current) => {
      // An edit made meanwhile goes up the next time.
      const edited = storedAs(current, expense, stored)
      return isSameContent(current, expense) ? stored : edited
    })
    return true
  } catch (error) {
    logError(error, 'EXPENSE_UPLOAD_ERROR')
    const { status = 0 } = failureOf(error)
    return status >= 400 && status < 500
  }
}

function isSameContent(one: Expense, other: Expense): boolean {
  const content = (expense: Expense) => omit(expense, ['_id', 'id', 'remote_path'])
  return isEqual(content(one), content(other))
}

/**
 * Sends an expense that was made or changed offline, its pictures with it, and resolves with the server's record.
 * As soon as the server has the expense the phone notes its id: what follows may still fail, and must not send it again.
 */
async function uploadExpense(expense: Expense, send: Send): Promise<Expense> {
  const { _id, unsync, ...fields } = expense
  const isNew = isLocal(expense)
  const method = isNew ? 'POST' : 'PUT'
  const path = isNew ? apiPath('ticket') : apiPath('ticket', _id)
  const record = { ...fields, alerts: expenseModel.mapAlerts(expense.alerts ?? []) }
  const confirmed = { ...record, status_id: confirmado }

  const type = Number(expense.type_id)
  if (type === km) return send(method, path, confirmed)
  if (!expense.local_path) return send(method, withAlerts(path), type === dieta ? confirmed : record)
  if (expense.remote_path) return finished(await send(method, path, confirmed))

  const form = await formOf(confirmed, method)
  const pages = Number(form.get('num_images') ?? 1)
  const stored = await send('POST', path, form, pages * activeEnvironment().timeout)
  await changeExpense([_id, stored._id], (current) => storedAs(current, expense, stored))
  const { alerts: storedAlerts, ...rest } = stored
  const missing = record.alerts.filter(
    (alert) => !storedAlerts?.some((there) => there.alert_types_company_id === alert.alert_types_company_id),
  )
  const complete = missing.length > 0 ? { ...rest, alerts: missing } : rest
  return finished(await send('PUT', withAlerts(apiPath('ticket', stored._id)), complete))
}

function finished(expense: Expense): Expense {
  if (expense.cif && expense.ocr) notBuilt('ocr.saveIksToAPI', undefined)
  notBuilt('pushNotificationsRepository.updateZelCardPushNotification', undefined)
  return expense
}

type Send = (method: string, path: string, body: unknown, timeout?: number) => Promise<Expense>

const sendExpense: Send = async (method, path, body, timeout) => {
  return dataOf(await apiProvider.sendRequest<Answer<Expense>>(method, path, companyHeader(), body, timeout))
}

const fileName = (path: string): string => path.slice(path.lastIndexOf('/') + 1)

/** A record and its pictures as a form; a change travels as a POST that says it is a PUT. */
async function formOf(record: Omit<Expense, '_id' | 'alerts'>, method: string): Promise<FormData> {
  const session = sessionAtWork()
  const form = new FormData()
  if (method === 'PUT') form.append('_method', method)
  for (const [name, value] of Object.entries(record)) {
    if (name === 'alerts' || value === undefined) continue
    form.append(name, value === null ? '' : typeof value === 'object' ? JSON.stringify(value) : String(value))
  }

  const pages = (record.images ?? []).flatMap(({ local_path }) => local_path ?? [])
  const pictures = await Promise.all((pages.length > 1 ? pages : [record.local_path!]).map(readPicture))
  const found = pictures.filter((picture) => picture !== undefined)
  if (pages.length > 1) {
    for (const [page, picture] of found.entries()) form.append(`ticket_${page}`, picture)
    form.append('num_images', String(found.length))
  } else if (found[0]) {
    form.append('ticket', found[0])
  }
  if (found.length > 0) void signUnlessSigned(found, `${fileName(record.local_path!).split('.')[0]}.pdf`, session)
  return form
}

async function readPicture(path: string): Promise<Blob | undefined> {
  try {
    const picture = await file_manager.readFile(fileName(path))
    return picture.slice(0, picture.size, 'image/jpeg')
  } catch (error) {
    logError(error, 'SYNCHRONYZE_FILE_NOT_FOUND')
    return undefined
  }
}

/** Only in the session that the pictures belong to: nobody signs somebody else's. */
async function signUnlessSigned(pictures: Blob[], documentName: string, session?: string): Promise<void> {
  try {
    await apiProvider.sendRequest('HEAD', apiPath('check_signed_url') + documentName)
  } catch (failure) {
    const isMissing = failureOf(failure).status === 404
    if (isMissing && sessionAtWork() === session) await signPictures(pictures, documentName)
  }
}
