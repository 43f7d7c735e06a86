import { beforeAll, expect, test, vi } from 'vitest'
import type { Fault } from '../../sandbox/faults'
import { failNext, openAppAs } from '../../test/whole_app'
import { apiPath, globalConfig } from '../core/config/global'
import { companyHeader } from '../core/current_user'
import { file_manager } from '../core/files/file_manager'
import type { AdvancePayment } from '../core/records/advance_payment'
import type { Entity } from '../core/records/entity'
import type { Report } from '../core/records/report'
import { controller } from '../core/registry'
import { App } from '../core/requests/app_requests'
import { readForm } from '../navigation/forms'
import { isPageInPageShowing, pageInPage } from '../navigation/panels'
import { currentPage, part } from '../ui/page'
import { saveAdvancePayment, showEditAdvancePaymentModal, showNewAdvancePaymentModal } from './advance_form'
import { getAdvancePaymentById, saveOrUpdateAdvancePaymentInFile } from './advance_repository'

beforeAll(() => openAppAs('lucia@brisaluz.example'))

const form = () => part('.page-in-page')
const field = (name: string) => form().querySelector<HTMLInputElement>(`[name="${name}"]`)!
const stored = async (id: string): Promise<AdvancePayment> => {
  const { advance_payments } = await (await fetch('/sandbox/state')).json()
  return advance_payments.find(({ _id }: AdvancePayment) => _id === id)
}

async function edit(id: string): Promise<void> {
  await controller.advance_payment_detail(undefined, id)
  const entry = document.createElement('button')
  entry.dataset.id = id
  await showEditAdvancePaymentModal(entry)
}

test('a "<" in one line of a list costs neither the others nor their list', async () => {
  const sums = { key: 'sums', field_type: 'dynamic_list' as const, fields: [{ key: 'what', label: { es: 'Qué' } }] }
  await file_manager.changeJSONInFile<Entity>('entities', (entities) =>
    entities.map((entity) => (entity.id === 5 ? { ...entity, entity_company_fields: [{ fields: [sums] }] } : entity)),
  )
  await edit('a2')
  field('custom_fields.sums').value = JSON.stringify([{ what: 'Taxi < 20 €' }, { what: 'Hotel' }])
  await saveAdvancePayment()
  const { custom_fields } = await stored('a2')
  // What the company no longer asks for stays as well.
  expect(custom_fields).toEqual({ reason: 'Gastos del viaje', sums: [{ what: 'Taxi' }, { what: 'Hotel' }] })
})

test('a name that is taken is said, and nothing typed is lost', async () => {
  await edit('a2')
  field('name').value = 'Feria del agua'
  await saveAdvancePayment()
  await expect.poll(() => part('.mensaje').textContent).toContain('Ya existe un anticipo con este nombre')
  expect(isPageInPageShowing()).toBe(true)
  expect(field('name').value).toBe('Feria del agua')
})

test('what the server has accepted is saved, also when the phone fails to note it', async () => {
  await edit('a2')
  field('name').value = 'Bilbao: la grúa'
  vi.spyOn(file_manager, 'changeJSONInFile').mockRejectedValueOnce(new Error('No room'))
  part('.notification').replaceChildren()
  await saveAdvancePayment()
  await expect.poll(() => part('.notification').textContent).toContain('Anticipo actualizado')
  expect(isPageInPageShowing()).toBe(false)
  expect((await stored('a2')).name).toBe('Bilbao: la grúa')
})

const changeNextAnswer = (...changes: Partial<Fault>[]): Promise<void> =>
  failNext(...changes.map((fault) => ({ method: 'PUT', path: '/api/advance-payments/*', ...fault })))

test('an advance that has lost its report can take another, also when the answer tells nothing of reports', async () => {
  await saveOrUpdateAdvancePaymentInFile({ ...(await stored('a2')), reports: [{ _id: 'r1' } as Report] })
  const { reports, ...data } = await stored('a2')
  await edit('a2')
  await changeNextAnswer({ status: 200, body: { status: 'ok', data } })
  await saveAdvancePayment()
  expect(await getAdvancePaymentById('a2')).toMatchObject({ name: data.name, reports: [] })
})

test('an advance whose answer was lost is there once, with what others have made of it since', async () => {
  await controller.advance_payments_screen()
  await showNewAdvancePaymentModal()
  const path = '/api/advance-payments'
  await changeNextAnswer({ method: 'POST', path, drop: 'after' }, { method: 'GET', path, status: 409 })
  field('name').value = 'Lisboa'
  field('date_from').value = field('date_to').value = '2026-03-02'
  await saveAdvancePayment()
  const found = async () => {
    const { advance_payments } = await (await fetch('/sandbox/state')).json()
    return advance_payments.filter(({ name }: AdvancePayment) => name === 'Lisboa') as AdvancePayment[]
  }
  const byOthers = { date_to: '2026-03-09 23:59:59' }
  await App.cargarAjax('PUT', apiPath('advance_payments', (await found())[0]!._id), byOthers, companyHeader())
  field('comments').value = 'Feria'
  // The look for it is refused at first.
  for (const _ of ['refused', 'saved']) {
    expect(isPageInPageShowing()).toBe(true)
    await saveAdvancePayment()
  }
  expect(await found()).toMatchObject([{ ...byOthers, comments: 'Feria' }])
  await expect.poll(() => currentPage().querySelector('.advance-head')).not.toBeNull()
})

test('who moves one end of a period undoes nothing at the other, unless it would end before it begins', async () => {
  const lastDay = (await stored('a2')).date_to!.slice(0, 10)
  for (const [day, there] of [
    [lastDay, '2099-12-31 23:59:59'],
    ['2099-01-01', `${lastDay} 23:59:59`],
  ] as const) {
    await edit('a2')
    await App.cargarAjax('PUT', apiPath('advance_payments', 'a2'), { date_to: there }, companyHeader())
    field('date_from').value = day
    await saveAdvancePayment()
    expect(await stored('a2')).toMatchObject({ date_from: `${day} 00:00:00`, date_to: '2099-12-31 23:59:59' })
  }
})

test('a new advance that the phone has no room for is left to the next synchronization', async () => {
  await controller.advance_payments_screen()
  await showNewAdvancePaymentModal()
  field('name').value = 'Oporto'
  field('date_from').value = field('date_to').value = '2026-03-02'
  vi.spyOn(file_manager, 'changeJSONInFile').mockRejectedValueOnce(new Error('No room'))
  await saveAdvancePayment()
  expect([isPageInPageShowing(), globalConfig.templates.current]).toEqual([false, 'advance_payments_screen'])
  expect(part('.mensaje').textContent).toContain('no están sincronizados')
})

test('a saved form closes, also when the screen under it has been drawn anew meanwhile', async () => {
  await edit('a2')
  await changeNextAnswer({ delay: 2000 })
  const saving = saveAdvancePayment()
  await controller.advance_payment_detail(undefined, 'a2')
  await saving
  expect(isPageInPageShowing()).toBe(false)
})

test('whoever has been led on can save the next form before the answer to the last one', async () => {
  await edit('a2')
  await changeNextAnswer({ delay: 2000 })
  const saving = saveAdvancePayment()
  await pageInPage('hide')
  await edit('a2')
  field('name').value = 'Bilbao: el puente'
  await saveAdvancePayment()
  expect((await stored('a2')).name).toBe('Bilbao: el puente')
  await saving
})

test('an advance is offered the reports without one, behind those that it has', async () => {
  await file_manager.changeJSONInFile<Entity>('entities', (entities) =>
    entities.map(({ fields, ...entity }) => {
      const report_ids = { ...fields.report_ids, multiple: true }
      return { ...entity, fields: entity.id === 5 ? { ...fields, report_ids } : fields }
    }),
  )
  await file_manager.changeJSONInFile<Report>('reports', ([report]) =>
    [
      { id: 'free', status_id: 0, advance_payment_id: null },
      { id: 'taken', status_id: 0, advance_payment_id: 1 },
      { id: 'sent', status_id: 1, advance_payment_id: null },
      { id: 'own', status_id: 3, advance_payment_id: 2 },
    ].map((one) => ({ ...report!, ...one, _id: one.id, name: one.id })),
  )
  await edit('a2')
  form().querySelector<HTMLElement>('[data-ruta="selectReports"]')!.click()
  const rows = () => [...part('.mensaje').querySelectorAll<HTMLElement>('[role="option"]')]
  await expect
    .poll(() => rows().map((row) => [row.textContent.trim(), row.ariaChecked]))
    .toEqual([
      ['own', 'true'],
      ['free', 'false'],
    ])
  rows()[1]!.click()
  await expect.poll(() => rows()[1]!.ariaChecked).toBe('true')
  part('.mensaje').querySelector<HTMLElement>('.js-external-list-data-select-options')!.click()
  await expect.poll(() => readForm(form()).record.report_ids).toMatchObject([{ id: 'own' }, { id: 'free' }])
})
