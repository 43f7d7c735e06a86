import { apiPath } from '../core/config/global'
import { companyHeader } from '../core/current_user'
import { modules } from '../core/registry'
import { dataOf } from '../core/requests/answers'
import { type Answer, apiProvider } from '../core/requests/api_provider'
import { hideContextMenuAndShowPageInPage } from '../navigation/panels'
import type { Payload } from '../navigation/record_form'
import { watchVisit } from '../navigation/visits'
import { part } from '../ui/page'
import { loadPartialTemplate } from '../ui/templates'

type FormData = Parameters<typeof modules.dynamicFieldsController.startRecordForm>[1]

/** Opens the form of an advance or of a line in the sheet, unless the user goes elsewhere meanwhile. */
export async function openForm(template: string, arrival: Promise<FormData>): Promise<void> {
  const isWanted = watchVisit()
  const data = await arrival
  if (!isWanted()) return
  const sheet = part('.page-in-page')
  loadPartialTemplate(template, sheet, data)
  await modules.dynamicFieldsController.startRecordForm(sheet.querySelector<HTMLElement>('[data-form]')!, data)
  if (isWanted()) await hideContextMenuAndShowPageInPage(template)
}

export async function sendForm<T>(
  uri: 'advance_payments' | 'advance_payment_lines',
  payload: Payload,
  id?: string,
): Promise<T> {
  const [method, path] = id ? ['PUT', apiPath(uri, id)] : ['POST', apiPath(uri)]
  return dataOf(await apiProvider.sendRequest<Answer<T>>(method!, path!, companyHeader(), payload))
}
