import { expect, test } from 'vitest'
import { userEvent } from 'vitest/browser'
import { failNext, openAppAs } from '../../test/whole_app'
import { apiPath } from '../core/config/global'
import { companyHeader, getCurrentUser } from '../core/current_user'
import { file_manager } from '../core/files/file_manager'
import type { Entity } from '../core/records/entity'
import type { Report } from '../core/records/report'
import { controller } from '../core/registry'
import { dataOf } from '../core/requests/answers'
import { App } from '../core/requests/app_requests'
import { saveJSONInLocalStorage } from '../core/storage'
import { readForm } from '../navigation/forms'
import { isFeedbackBlocking, setFeedbackBlocking } from '../navigation/modals'
import { isPageInPageShowing } from '../navigation/panels'
import { leadAway } from '../navigation/typed_forms'
import { part } from '../ui/page'
import { saveReportInFile } from './report_file'
import { editReport, newReport } from './report_form'
import { saveReport } from './save_report'

test('an own field that the company no longer has outlives a change of its report', async () => {
  await openAppAs('nuria@ibaizabal.example')
  const own = { client: [{ id: 6002, label: 'Urola', value: 'CL-102' }], retired: 'A-1' }
  const reports = await file_manager.readJSONFromFile<Report[]>('reports')
  const id = reports.find(({ status_id }) => status_id === 0)!._id
  const change = { custom_fields: JSON.stringify(own) }
  await saveReportInFile(dataOf(await App.cargarAjax('PUT', apiPath('report', id), change, companyHeader())))
  const button = document.createElement('button')
  button.dataset.id = id
  await editReport(button)
  await saveReport()
  const stored: { reports: Report[] } = await (await fetch('/sandbox/state')).json()
  expect(stored.reports.find(({ _id }) => _id === id)?.custom_fields).toMatchObject(own)
})

/** Lets the company mind reports without a travel. */
function mindTravels(blocking: boolean): void {
  const warning = { when: 'onReportUpdate', active: true, blocking, message: { es: 'Sin viaje' } }
  const rule = { id: 1, alert_types_id: 11, active: true, config: { check_empty: true, warning } }
  const user = getCurrentUser()!
  const companies = user.companies!.map((company) => ({ ...company, alert_types_company: [rule] }))
  saveJSONInLocalStorage({ ...user, companies, actions_permissions: [] }, 'current_user')
}

test('who is to be led away while the rules ask is asked about that instead, and has saved nothing', async () => {
  await openAppAs('lucia@brisaluz.example')
  mindTravels(false)
  const reports = await file_manager.changeJSONInFile<Report>('reports', (all) =>
    all.map((report) => ({ ...report, travel_id: null })),
  )
  const button = document.createElement('button')
  button.dataset.id = reports.find(({ status_id }) => status_id === 0)!._id
  await editReport(button)
  const name = part('.page-in-page').querySelector<HTMLInputElement>('[data-form="report_data"] [name="name"]')!
  await userEvent.fill(name, 'Not yet')
  const save = saveReport()
  await expect.poll(() => part('.mensaje').querySelector('.save-report-no-check-warnings')).not.toBeNull()
  leadAway(() => undefined)
  await save
  expect(part('.mensaje').querySelector('.js-leave-form')).not.toBeNull()
  const stored: { reports: Report[] } = await (await fetch('/sandbox/state')).json()
  expect(stored.reports.filter((report) => report.name === 'Not yet')).toEqual([])
})

test('the rules know the travel of a report also where its user may not see it', async () => {
  await openAppAs('lucia@brisaluz.example')
  mindTravels(true)
  const save = async (travel_id: number | null) => {
    const reports = await file_manager.changeJSONInFile<Report>('reports', (all) =>
      all.map((report) => ({ ...report, travel_id })),
    )
    const button = document.createElement('button')
    button.dataset.id = reports.find(({ status_id }) => status_id === 0)!._id
    await editReport(button)
    await saveReport()
    return isFeedbackBlocking()
  }
  expect([await save(821), await save(null)]).toEqual([false, true])
  setFeedbackBlocking(false)
})

test('the form of a report stays away from whoever has left it meanwhile', async () => {
  await openAppAs('lucia@brisaluz.example')
  await controller.report_detail(undefined, 'r1')
  const button = document.createElement('button')
  button.dataset.id = 'r1'
  await Promise.all([editReport(button), controller.reports('slide:left')])
  expect(isPageInPageShowing()).toBe(false)
  await newReport()
  expect(isPageInPageShowing()).toBe(true)
})

test('as long as nobody says what others have made of a report, a change to it is not sent, and stays on its form', async () => {
  await openAppAs('lucia@brisaluz.example')
  const stored = async () => {
    const { reports }: { reports: Report[] } = await (await fetch('/sandbox/state')).json()
    return reports.find(({ _id }) => _id === 'r1')
  }
  await controller.report_detail(undefined, 'r1')
  const button = document.createElement('button')
  button.dataset.id = 'r1'
  await editReport(button)
  await App.cargarAjax('PUT', apiPath('report', 'r1'), { name: 'Renamed at a desk' }, companyHeader())
  const comments = part('.page-in-page').querySelector<HTMLInputElement>('[data-form="report_data"] [name="comments"]')!
  await userEvent.fill(comments, 'With receipts')
  for (const answer of [{ status: 503 }, { status: 200, body: '<title>Free Wi-Fi</title>' }]) {
    await failNext({ method: 'GET', path: '/api/reports/r1', ...answer })
    await saveReport()
    expect([(await stored())?.comments, isPageInPageShowing()]).toEqual([null, true])
  }
  await saveReport()
  expect(await stored()).toMatchObject({ name: 'Renamed at a desk', comments: 'With receipts' })
})

test('what is being typed about a report stays when the report beneath it is drawn anew', async () => {
  await openAppAs('lucia@brisaluz.example')
  await controller.report_detail(undefined, 'r1')
  const button = document.createElement('button')
  button.dataset.id = 'r1'
  await editReport(button)
  const name = () => part('.page-in-page').querySelector<HTMLInputElement>('[data-form="report_data"] [name="name"]')
  name()!.value = 'Typed meanwhile'
  await controller.report_detail(undefined, 'r1')
  expect(name()?.value).toBe('Typed meanwhile')
})

test('a new report opens with what the company has set, also for its days', async () => {
  await openAppAs('nuria@ibaizabal.example')
  const deadline = { key: 'deadline', field_type: 'date' as const, value: '2020-02-03' }
  await file_manager.changeJSONInFile<Entity>('entities', (entities) =>
    entities.map((entity) =>
      entity.id === 3 ? { ...entity, entity_company_fields: [{ fields: [deadline] }] } : entity,
    ),
  )
  await newReport()
  const form = part('.page-in-page').querySelector<HTMLElement>('[data-form="report_data"]')!
  expect(readForm(form).record.custom_fields).toEqual({ deadline: '2020-02-03' })
})

test('a report without expenses has the limits of its present type, or none', async () => {
  await openAppAs('lucia@brisaluz.example')
  const save = async (fields: Record<string, string>): Promise<Report> => {
    const form = part('.page-in-page').querySelector<HTMLElement>('[data-form="report_data"]')!
    for (const [name, value] of Object.entries(fields))
      form.querySelector<HTMLInputElement>(`[name="${name}"]`)!.value = value
    await saveReport()
    const { reports }: { reports: Report[] } = await (await fetch('/sandbox/state')).json()
    return reports.find(({ name }) => name === 'Course')!
  }
  await newReport()
  const [ofCourses, ofAll] = ['33', '31']
  const made = await save({ name: 'Course', date_from: '2026-05-04', date_to: '2026-05-05', report_type_id: ofCourses })
  expect(made.limits).toMatchObject({ rules: { categories: [8, 10] } })

  await controller.report_detail(undefined, made._id)
  const button = document.createElement('button')
  button.dataset.id = made._id
  await editReport(button)
  expect((await save({ report_type_id: ofAll })).limits).toBeNull()
})

test('all that is wrong is marked at once: a mandatory text of nothing but markup, and a period that ends before it begins', async () => {
  await openAppAs('lucia@brisaluz.example')
  await newReport()
  const fields = ['name', 'date_from', 'date_to'].map(
    (name) => part('.page-in-page').querySelector<HTMLInputElement>(`[data-form="report_data"] [name="${name}"]`)!,
  )
  fields[0]!.classList.add('mandatory')
  for (const [place, value] of ['<b> </b>', '2026-05-05', '2026-05-04'].entries()) fields[place]!.value = value
  await saveReport()
  expect(fields.map((field) => field.closest('.error-rectangle, .empty') !== null)).toEqual([true, true, true])
})

test('a company can keep its people from making reports on the phone', async () => {
  await openAppAs('lucia@brisaluz.example')
  const offersNew = async (hide_new_report?: boolean) => {
    saveJSONInLocalStorage(
      { ...getCurrentUser(), settings: { settings: { app: { hide_new_report } } } },
      'current_user',
    )
    await controller.reports()
    return part('.js-new-report').checkVisibility()
  }
  expect([await offersNew(), await offersNew(true)]).toEqual([true, false])
})
