import { expect, test } from 'vitest'
import type { Department } from '../core/records/department'
import { getFirstDepartmentWhereIsValidator } from './roles'

const department = (id: number, pivot?: { id_role: number | null }) => ({ id, pivot }) as Department

test.each([
  ['some roles approve nothing', [department(1, { id_role: 3 }), department(2, { id_role: 5 })], undefined],
  [
    'the first other role does',
    [department(1, { id_role: 3 }), department(2, { id_role: 2 }), department(3, { id_role: 1 })],
    2,
  ],
  ['so does an empty role, but not an absent one', [department(1), department(2, { id_role: null })], 2],
])('%s', (_, departments, id) => {
  expect(getFirstDepartmentWhereIsValidator(departments)?.id).toBe(id)
})
