import { apiPath, globalConfig } from '../../core/config/global'
import { logError } from '../../core/logging'
import type { Company } from '../../core/records/company'
import { dataOf, failureOf } from '../../core/requests/answers'
import { type Answer, apiProvider } from '../../core/requests/api_provider'
import { reasonForRefusal, showDialog } from '../../navigation/feedback'
import { tick } from '../../ui/check_mark'
import { currentPage } from '../../ui/page'
import { askForMissing } from '../ask_again'
import { fieldsOf } from './sign_up_form'

/** The form of the first login; a company that the server knows fills and locks it. */
const formId = 'first_login_form'

const form = (id = formId) => currentPage().querySelector<HTMLFormElement>(`#${id}`)

const companyFields = ['name', 'fiscal_address', 'postal_code', 'city'] as const

const inputNamed = (name: string) => form()?.querySelector<HTMLInputElement>(`[name="${name}"]`)

/** Marks the item with the value and no other; without a value the marks stay. */
function choose(group: string, field: string, value: string | null | undefined, disable: boolean, id?: string): void {
  for (const item of form(id)?.querySelectorAll<HTMLElement>(`.${group} .js-custom-check-unique`) ?? []) {
    item.querySelector('.custom-check')?.classList.toggle('disabled', disable)
    if (value !== null && value !== undefined) tick(item, item.dataset[field] === value)
  }
}

export const selectNewCompanyCountry = (id: string, country?: string | null, disable = false): void =>
  choose('country-checks', 'countryCode', country, disable, id)

export const selectNewDistanceUnit = (id: string, unit?: string | null, disable = false): void =>
  choose('distance-unit-checks', 'distanceUnit', unit, disable, id)

/** The marked item of a group of choices. */
export const chosenIn = (group: string): DOMStringMap | undefined =>
  form()?.querySelector(`.${group} .custom-check.checked`)?.closest<HTMLElement>('.js-custom-check-unique')?.dataset

/** Other forms have the app's default country. */
export const getSelectedCountry = (id: string): string | undefined =>
  id === formId ? chosenIn('country-checks')?.countryCode : globalConfig.countries.default

interface CompanyFields {
  cif: string
  name: string
  fiscal_address: string
  postal_code: string
  city: string
}

/** What stands in the form, and whether its tax id has been marked while it was typed. */
export function readCompanyForm(): { fields: CompanyFields; cifMark?: 'review' | 'invalid' } {
  const fields = fieldsOf(form()!) as Record<string, string> & CompanyFields
  const classes = inputNamed('cif')?.classList
  if (classes?.contains('js-review-cif')) return { fields, cifMark: 'review' }
  if (classes?.contains('js-invalid-cif')) return { fields, cifMark: 'invalid' }
  return { fields }
}

export const markMissing = () => askForMissing(form()!)

/** The user keeps the tax id as it is. */
export const acceptTaxId = () => inputNamed('cif')?.classList.remove('js-review-cif', 'js-invalid-cif')

/** Gives the fields that a known company has filled back to the user, empty. What the user has entered stays. */
export function removeCompanyInfo(id?: string, resetCountry = true, resetDistanceUnit = true): void {
  if (id !== formId) return
  const isFilled = inputNamed('name')?.readOnly
  if (isFilled) for (const name of companyFields) fill(name, '', false)
  selectNewCompanyCountry(id, resetCountry ? globalConfig.countries.default : null)
  const isUnitWanted = resetDistanceUnit && (isFilled || !chosenIn('distance-unit-checks'))
  selectNewDistanceUnit(id, isUnitWanted ? globalConfig.units.distance.default.toUpperCase() : null)
}

function fill(name: string, value: string, lock: boolean): void {
  const input = inputNamed(name)
  if (!input) return
  input.value = value
  input.readOnly = lock
}

/** Fills the form with the company of a tax id, if the server knows one. */
export async function fillCompanyByCif(cif: string): Promise<void> {
  // While the answer is on its way the user may type on, or leave.
  const isStillAsked = () => inputNamed('cif')?.value === cif
  try {
    const path = apiPath('company_by_cif', encodeURIComponent(cif))
    const company = dataOf(await apiProvider.sendRequest<Answer<Company>>('GET', path))
    if (isStillAsked()) showCompany(company)
  } catch (error) {
    const reason = reasonForRefusal(error)
    if (reason && isStillAsked()) showDialog(reason)
    // Most tax ids are unknown while they are being typed.
    else if (failureOf(error).status !== 404) logError(error, 'FILL_COMPANY_BY_CIF_ERROR')
  }
}

/** Stands in a field that the company leaves empty, so that it counts as filled. */
const invisible = '\u200e'

function showCompany(company: Company): void {
  for (const name of companyFields) fill(name, company[name] || invisible, true)
  if (company.country_id) selectNewCompanyCountry(formId, company.country_id, true)
  if (company.distance_unit) selectNewDistanceUnit(formId, company.distance_unit, true)
}
