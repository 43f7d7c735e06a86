import { apiPath, globalConfig } from '../core/config/global'
import { getCurrentUserActiveCompany } from '../core/current_user'
import { logError } from '../core/logging'
import { controller } from '../core/registry'
import { type Answer, apiProvider } from '../core/requests/api_provider'
import { formFields } from '../core/requests/form_fields'
import { keepInState } from '../core/state_models'
import { expenseForm } from '../navigation/expense_form'
import { showDialog } from '../navigation/feedback'
import { my_geolocation } from '../navigation/my_geolocation'
import { fullscreenView } from '../navigation/panels'
import { getLocalizedString } from '../ui/localization'
import { loader } from '../ui/page'
import type { Business } from './business_lookup'

const { close_businesses_lang_keys, no_close_businesses_lang_keys } = globalConfig.businesses

/** Offers the businesses around a position, of the kind that the expense's category stands for. */
export async function getCloseBusinesses({ coords }: GeolocationPosition): Promise<void> {
  const form = expenseForm()
  const kind = form?.querySelector<HTMLElement>('input[name="category_id"]')?.dataset.businessCategory
  const businesses = await findBusinesses(coords, kind)
  loader('hide')
  if (expenseForm() !== form) return
  const title = getLocalizedString(close_businesses_lang_keys[Number(kind || 0)]!)
  const none = getLocalizedString(no_close_businesses_lang_keys[Number(kind || 0)]!)
  if (businesses?.length) await fullscreenView('show', 'up', 'close_businesses', { title, businesses })
  else await showDialog(none, businesses && title)
}

/** Nothing when they can't be had. */
async function findBusinesses({ longitude, latitude }: GeolocationCoordinates, category_id?: string) {
  const { max_distance } = my_geolocation
  const wanted = { longitude, latitude, max_distance, ...(category_id ? { category_id } : {}) }
  try {
    const path = apiPath('close_businesses_with_distance')
    const headers = { 'Content-Type': 'application/x-www-form-urlencoded' }
    const answer = await apiProvider.sendRequest<Answer<{ dis: number; obj: Business }[]>>(
      'POST',
      path,
      headers,
      formFields(wanted),
    )
    return answer.status === 'ok' ? answer.data : undefined
  } catch (error) {
    logError(error, 'GETTING_CLOSEST_BUSSINES_ERROR')
    return undefined
  }
}

/** Puts a business into the form. */
export async function chooseBusinessEventHanlder({ dataset }: HTMLElement): Promise<void> {
  const { name = '', cif = '' } = dataset
  for (const [field, value] of Object.entries({ name, cif })) {
    const input = expenseForm()?.querySelector<HTMLInputElement>(`input[name="${field}"]`)
    if (!input) continue
    input.value = value
    keepInState(input, value)
  }
  await Promise.all([
    fullscreenView('hide', 'down'),
    controller.evaluateCIFWarning(false, getCurrentUserActiveCompany()?.country_id),
  ])
}
