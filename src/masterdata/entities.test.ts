import { expect, test } from 'vitest'
import type { CustomField } from '../core/records/field'
import { saveJSONInLocalStorage } from '../core/storage'
import { getCompanyCustomFields } from './entities'

const store = (id: number, ...fields: CustomField[]) =>
  saveJSONInLocalStorage([{ id, fields: {}, entity_company_fields: [{ fields }] }], 'entities')

test('the keys are those of the company at work, also when it changes without a download', () => {
  expect(getCompanyCustomFields()).toBe(false)
  store(0, { key: 'plate' }, { key: 'old', is_deleted: true })
  expect(getCompanyCustomFields()).toEqual(['plate'])
  store(1, { key: 'project' })
  expect(getCompanyCustomFields()).toEqual(['project'])
  store(2, { key: 'of mileage' })
  expect(getCompanyCustomFields()).toEqual([])
})
