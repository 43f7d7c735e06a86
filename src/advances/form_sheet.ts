import { apiPath } from '../core/config/global'
import { companyHeader } from '../core/current_user'
import type { Entity } from '../core/records/entity'
import { modules } from '../core/registry'
import { dataOf } from '../core/requests/answers'
import { type Answer, apiProvider } from '../core/requests/api_provider'
import { isWaiting } from '../navigation/cover'
import { hideContextMenuAndShowPageInPage } from '../navigation/panels'
import type { Payload } from '../navigation/record_form'
import { part, watchScreen } from '../ui/page'
import { loadPartialTemplate } from '../ui/templates'

type FormData<T extends object> = Awaited<ReturnType<typeof modules.dynamicFieldsController.getRecordFormData<T>>>

/** Opens the form of an advance or of a line in the sheet. `complete` adds what the template needs besides. */
export async function openForm<T extends object>(
  template: string,
  entityId: number,
  record: T,
  complete: (form: FormData<T>) => object | Promise<object>,
  ofOthers?: Entity,
): Promise<void> {
  const { getRecordFormData, startRecordForm } = modules.dynamicFieldsController
  const isSameScreen = watchScreen()
  const form = await getRecordFormData(entityId, record, ofOthers)
  const data = { ...form, ...(await complete(form)) }
  // The user has gone elsewhere meanwhile, or is on the way.
  if (!isSameScreen() || isWaiting()) return
  const sheet = part('.page-in-page')
  loadPartialTemplate(template, sheet, data)
  await startRecordForm(sheet.querySelector<HTMLElement>('[data-form]')!, form)
  if (isSameScreen() && !isWaiting()) await hideContextMenuAndShowPageInPage(template)
}

/** A request that is refused for its token is repeated by itself: nothing has to be parked. */
export async function sendForm<T>(
  uri: 'advance_payments' | 'advance_payment_lines',
  payload: Payload,
  id?: string,
): Promise<T> {
  const [method, path] = id ? ['PUT', apiPath(uri, id)] : ['POST', apiPath(uri)]
  return dataOf(await apiProvider.sendRequest<Answer<T>>(method!, path!, companyHeader(), payload))
}
