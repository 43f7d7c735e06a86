import { expect, test } from 'vitest'
import { openAppAs } from '../../test/whole_app'
import { file_manager } from '../core/files/file_manager'
import type { Entity } from '../core/records/entity'
import type { Report } from '../core/records/report'
import { readForm } from '../navigation/forms'
import { part } from '../ui/page'
import { editReport, newReport } from './report_form'
import { saveReport } from './save_report'

test('an own field that the company no longer has outlives a change of its report', async () => {
  await openAppAs('nuria@ibaizabal.example')
  const own = { client: [{ id: 6002, label: 'Urola', value: 'CL-102' }], retired: 'A-1' }
  const reports = await file_manager.changeJSONInFile<Report>('reports', (all) =>
    all.map((report) => ({ ...report, custom_fields: own })),
  )
  const id = reports.find(({ status_id }) => status_id === 0)!._id
  const button = document.createElement('button')
  button.dataset.id = id
  await editReport(button)
  await saveReport(false)
  const stored: { reports: Report[] } = await (await fetch('/sandbox/state')).json()
  expect(stored.reports.find(({ _id }) => _id === id)?.custom_fields).toMatchObject(own)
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
