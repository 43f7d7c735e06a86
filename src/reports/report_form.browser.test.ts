import { expect, test } from 'vitest'
import { openAppAs } from '../../test/whole_app'
import { file_manager } from '../core/files/file_manager'
import type { Entity } from '../core/records/entity'
import { readForm } from '../navigation/forms'
import { part } from '../ui/page'
import { newReport } from './report_form'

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
