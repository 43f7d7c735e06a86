import { expect, test } from 'vitest'
import type { CustomField } from '../core/records/field'
import { saveJSONInLocalStorage } from '../core/storage'
import { entityController } from './entity_controller'

const store = (id: number, ...fields: CustomField[]) =>
  saveJSONInLocalStorage([{ id, fields: {}, entity_company_fields: [{ fields }] }], 'entities')

test('the keys are those of the company at work, also when it changes without a download', () => {
  expect(entityController.getCompanyCustomFields()).toBe(false)
  store(0, { key: 'plate' }, { key: 'old', is_deleted: true })
  expect(entityController.getCompanyCustomFields()).toEqual(['plate'])
  store(1, { key: 'project' })
  expect(entityController.getCompanyCustomFields()).toEqual(['project'])
  store(2, { key: 'of mileage' })
  expect(entityController.getCompanyCustomFields()).toEqual([])
})
