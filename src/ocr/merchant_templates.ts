import { isEmpty } from 'lodash-es'
import { apiPath } from '../core/config/global'
import { companyHeader, getActiveCompanyId, getCurrentUser } from '../core/current_user'
import { logError } from '../core/logging'
import { ocr } from '../core/receipt_reading'
import type { Expense, ReadReceipt } from '../core/records/expense'
import { type Answer, apiProvider } from '../core/requests/api_provider'
import { settingsRepository } from '../core/settings'
import { getJSONFromLocalStorage, saveJSONInLocalStorage } from '../core/storage'
import type { Row } from './engine/rows'
import { applied, learn, type Template } from './engine/template'
import { configureOcrVersion } from './ocr_version'

/** Whether what people correct on a merchant's receipts helps to read the next one, their own and their colleagues'. */
const userCanUseTemplates = (): boolean =>
  Boolean(settingsRepository.getSettings('ocr_templates')) && configureOcrVersion() !== 'v2'

/** Each version of the reading learns for itself. */
function getIKSKey(cif: string, { locale, version }: ReadReceipt): string {
  const [major, minor] = String(version).split('.')
  return `iks_fix_${locale}_${cif}_${major}.${minor}`.toLowerCase()
}

const identityOf = (cif: string, { locale }: ReadReceipt) => String(locale).toUpperCase() + cif

/** The lines of the picture that was read last. */
let read: Pick<ReadReceipt, 'local_path'> & { rows: Row[] } = { rows: [] }

export function noteRows(rows: Row[]): void {
  read = { local_path: ocr.getData().local_path, rows }
}

/** Puts what the merchant's template finds in place of what was read. */
export function applyFix(cif: string): void {
  if (!userCanUseTemplates()) return
  const template = getJSONFromLocalStorage<Template>(getIKSKey(cif, ocr.getData()), {})
  const { date, amount, ...found } = applied(template, read.rows)
  Object.assign(
    ocr.getData(),
    found,
    date && { date: date.split('/').reverse().join('-') },
    amount && { amount: Number(amount) },
  )
}

/** Learns from what an expense says otherwise than its receipt was read. */
export function saveFix(expense: Partial<Expense>): void {
  const { cif, ocr: reading, name, amount, rate_amount, date, ticket_num } = expense
  if (!cif || !reading?.version || reading.local_path !== read.local_path || !userCanUseTemplates()) return
  const [day = '', time = ''] = (date ?? '').split(' ')
  const entered = {
    business_name: name,
    amount: Number(rate_amount) || amount,
    ticket_num,
    date: day.split('-').reverse().join('/'),
    hour: time.slice(0, 5),
  }
  const before = { ...reading, date: String(reading.date).slice(0, 10).split(/[-/]/).reverse().join('/') }
  const corrected = Object.entries(entered).filter(
    ([field, value]) => value && String(value) !== String(before[field as keyof typeof before]),
  )
  const lessons = corrected.map(([field, value]) => learn(field, String(value), read.rows))
  const key = getIKSKey(cif, reading)
  const template = Object.assign(getJSONFromLocalStorage<Template>(key, {}), ...lessons)
  if (!isEmpty(template)) saveJSONInLocalStorage(template, key)
}

export const saveIKSInLocalStorage = (cif: string, template: Template): void =>
  saveJSONInLocalStorage(template, getIKSKey(cif, ocr.getData()))

/** Nothing when there is none, or none can be had. */
export async function getIKSFromServer(cif: string): Promise<Template | undefined> {
  if (!userCanUseTemplates()) return undefined
  const receipt = ocr.getData()
  try {
    const path = apiPath('ocr_iks', encodeURIComponent(identityOf(cif, receipt)), String(receipt.version))
    return (await apiProvider.sendRequest<Answer<Template | undefined>>('GET', path, companyHeader())).data
  } catch (error) {
    logError(error, 'SAVING_IKS_TO_SERVER_ERROR')
    return undefined
  }
}

/** Hands the user's template on to their colleagues, once its expense is saved. */
export async function saveIksToAPI({ cif, ocr: reading }: Partial<Expense>): Promise<void> {
  if (!cif || !reading || !userCanUseTemplates()) return
  const iks = getJSONFromLocalStorage<Template>(getIKSKey(cif, reading), {})
  if (isEmpty(iks)) return
  const body = {
    iks,
    company_id: getActiveCompanyId(),
    user_id: getCurrentUser()?.id,
    cif: identityOf(cif, reading),
    ocr_version: reading.version,
  }
  try {
    await apiProvider.sendRequest('POST', apiPath('ocr_save_iks'), companyHeader(), body)
  } catch (error) {
    logError(error, 'SAVING_IKS_ERROR')
  }
}
