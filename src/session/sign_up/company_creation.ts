import { apiPath } from '../../core/config/global'
import { getCurrentUser, isLoggedIn } from '../../core/current_user'
import { logError } from '../../core/logging'
import type { Company } from '../../core/records/company'
import { modules } from '../../core/registry'
import { dataOf, failureOf } from '../../core/requests/answers'
import { apiProvider } from '../../core/requests/api_provider'
import type { TextKey } from '../../core/text_keys'
import { adviceOn, asks, reasonForRefusal, say, showDialog } from '../../navigation/feedback'
import { getLocalizedString } from '../../ui/localization'
import { loader } from '../../ui/page'
import { enterApp } from '../enter_app'
import { reloadUser } from '../reload_user'
import { acceptTaxId, chosenIn, markMissing, readCompanyForm } from './company_form'

type FoundCompany = Company & { can_add_users?: boolean }

/** Puts the user into the company of the form, which the server creates when it doesn't know the tax id. */
export async function createNewCompany(): Promise<void> {
  const { fields, cifMark } = readCompanyForm()
  const role = chosenIn('role-checks')?.role
  const isIncomplete = Object.values(fields).includes('')
  if (isIncomplete || !role) {
    markMissing()
    return showError(isIncomplete ? 'lang-all-fields-mandatory' : 'lang-no-role')
  }
  const company = {
    ...fields,
    country_id: chosenIn('country-checks')?.countryCode,
    distance_unit: chosenIn('distance-unit-checks')?.distanceUnit,
  }
  if (cifMark && !(await keepsTaxId(cifMark, fields.cif))) return
  acceptTaxId()
  loader('show')
  try {
    const { id, can_add_users } = await findOrCreate(company)
    if (can_add_users === true) {
      const membership = { email: getCurrentUser()?.email, status_id: 2, ids_companies: [id], id_role: role }
      dataOf(await apiProvider.sendRequestToMasterApi('PUT', apiPath('me'), {}, membership))
    }
    const { companies } = await reloadUser()
    // After an attempt that broke off, the user can be the one who has taken the last place.
    if (can_add_users !== true && !companies?.some((own) => own.id === id)) return refuseAnotherUser()
    await enterApp('slide:right')
  } catch (error) {
    logError(error, 'CREATING_NEW_COMPANY_ERROR')
    // The request layer has ended the session, and has told the user why.
    if (!isLoggedIn()) return
    loader('hide')
    say('problem', reasonForRefusal(error) ?? adviceOn(error, 'lang-default-error'))
  }
}

async function findOrCreate(company: { cif: string }): Promise<FoundCompany> {
  try {
    return dataOf(
      await apiProvider.sendRequestToMasterApi('GET', apiPath('company_by_cif', encodeURIComponent(company.cif))),
    )
  } catch (error) {
    if (failureOf(error).status !== 404) throw error
    return dataOf(await apiProvider.sendRequestToMasterApi('POST', apiPath('company'), {}, company))
  }
}

function refuseAnotherUser(): void {
  loader('hide')
  showDialog(getLocalizedString('lang-max-users'), getLocalizedString('lang-warning'))
}

function showError(key: TextKey): void {
  showDialog(getLocalizedString(key), getLocalizedString('lang-error'))
}

/** Asks whether a tax id that looks wrong is right all the same. */
export function keepsTaxId(mark: 'review' | 'invalid', cif: string): Promise<boolean> {
  const { reviewCifMessage, wrongFormatMessage } =
    modules.localization.getCifTranslationsLabelByCompanyCountryOrEnvironment()
  const review = `${reviewCifMessage.replaceAll('%cif%', cif)}\n${getLocalizedString('lang-save-proceed-prompt')}`
  const goOn = { name: getLocalizedString('lang-continue') }
  return asks(getLocalizedString('lang-warning'), mark === 'review' ? review : wrongFormatMessage, goOn)
}
