import { apiPath } from '../core/config/global'
import { getCurrentUser } from '../core/current_user'
import { logError } from '../core/logging'
import type { Company } from '../core/records/company'
import type { User } from '../core/records/user'
import { controller, modules } from '../core/registry'
import { dataOf, failureOf } from '../core/requests/answers'
import { type Answer, apiProvider } from '../core/requests/api_provider'
import { ask } from '../core/requests/ask'
import { formFields } from '../core/requests/form_fields'
import { moveLastSyncDate } from '../core/requests/sync_date'
import { sessionAtWork } from '../core/session_at_work'
import { adviceOn, say } from '../navigation/feedback'
import { markField, readForm } from '../navigation/forms'
import { recordNow, withNews } from '../navigation/news'
import { noteAsStored } from '../navigation/touched_fields'
import { keepForm } from '../navigation/typed_forms'
import { getLocalizedString } from '../ui/localization'
import { currentPage, loader } from '../ui/page'

const formNamed = (id: string) => currentPage().querySelector<HTMLFormElement>(`#${id}`)
const taxId = () => formNamed('company_form')?.querySelector<HTMLInputElement>('#cif')

/** An employee may see the company's data; others send it along, even where they can't change it. */
const sendsCompany = ({ role, company_type_id }: User) => Number(role?.id) !== 3 || Number(company_type_id) === 0

export async function saveProfile(): Promise<void> {
  const [user, userForm, companyForm] = [getCurrentUser(), formNamed('user_form'), formNamed('company_form')]
  if (!user || !userForm || !companyForm) return
  const company = sendsCompany(user) ? user.companies?.[0] : undefined
  const own = readForm(userForm)
  const ofCompany = company && readForm(companyForm)

  const cif = company && taxId()
  const mark = cif?.classList.contains('js-review-cif')
    ? 'review'
    : cif?.classList.contains('js-invalid-cif') && 'invalid'
  if (cif && mark) {
    if (!(await modules.companyController.keepsTaxId(mark, cif.value))) return
    await controller.hideInvalidCifWarning(cif)
  }
  if (own.problem || ofCompany?.problem) {
    say('problem', getLocalizedString('lang-save-profile-error'), { time: 2000 })
    return
  }

  await keepForm(userForm, save({ form: userForm, ...own }, company && { form: companyForm, ...ofCompany!, company }))
}

interface Entries {
  form: HTMLFormElement
  record: Record<string, unknown>
}

const withCompanies = () => ask<Answer<User>>(apiPath('me'), {}, { with: 'companies' })

async function save(own: Entries, ofCompany?: Entries & { company: Company }): Promise<void> {
  const session = sessionAtWork()
  loader('show')
  let now: User | undefined
  try {
    now = await recordNow(withCompanies(), getCurrentUser)
  } catch (failure) {
    if (!session.aborted) tellFailure(failure)
    return
  }
  if (session.aborted || !now) return
  const sent = [send<User>(apiPath('me'), own, now), ofCompany && sendCompany(ofCompany, now)] as const
  const answers = await Promise.allSettled(sent)
  if (session.aborted) return
  const [savedUser, savedCompany] = answers
  if (savedUser.status === 'fulfilled') await modules.userRepository.completeUser(savedUser.value)
  // After the user's: that answer can still show the company as it was.
  if (savedCompany.status === 'fulfilled' && savedCompany.value)
    await modules.userRepository.completeUser({ companies: [savedCompany.value] })
  showStored()

  const failure = answers.find((answer) => answer.status === 'rejected')
  if (failure) return tellFailure(failure.reason)
  loader('hide')
  say('done', getLocalizedString('lang-save-profile-ok'))
  moveLastSyncDate()
}

function tellFailure(failure: unknown): void {
  logError(failure, 'SAVE_PROFILE_CHANGES_ERROR')
  loader('hide')
  say('problem', adviceOn(failure, 'lang-save-profile-error'))
}

function sendCompany({ company, ...entries }: Entries & { company: Company }, { companies }: User): Promise<Company> {
  const now = companies?.find(({ id }) => id === company.id) ?? company
  return send<Company>(apiPath('company', company.id), entries, now)
}

/** Sends what stands on a form. `now`: what is stored by then. */
async function send<T>(path: string, { form, record }: Entries, now: object): Promise<T> {
  const headers = { 'Content-Type': 'application/x-www-form-urlencoded' }
  for (const place of form.querySelectorAll('.field-error')) place.textContent = ''
  try {
    const stored = dataOf(
      await apiProvider.sendRequest<Answer<T>>('PUT', path, headers, formFields(withNews(form, record, now))),
    )
    noteAsStored(form)
    return stored
  } catch (error) {
    showRefusedFields(form, failureOf(error).answer?.errors)
    throw error
  }
}

/** The server says what is wrong with which field. */
function showRefusedFields(form: HTMLFormElement, errors: Record<string, string[] | undefined> = {}): void {
  for (const input of form.querySelectorAll<HTMLInputElement>('[name]')) {
    const [reason] = errors[input.name] ?? []
    if (!reason) continue
    markField(input)
    const place = input.parentElement?.querySelector('.field-error')
    if (place) place.textContent = reason
  }
}

/** Above the forms stands what is stored. */
function showStored(): void {
  const { name, email, companies } = getCurrentUser() ?? {}
  const texts = { '.js-user': name, '.js-email': email, '.js-company': companies?.[0]?.name }
  for (const [place, text] of Object.entries(texts)) {
    const element = currentPage().querySelector(place)
    if (element && text) element.textContent = text
  }
}
