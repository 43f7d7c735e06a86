import { expect, test } from 'vitest'
import { isValidatorInDepartment } from './roles'

test.each([
  ['an employee approves nothing', { id_role: 3 }, false],
  ['nor does an onlooker', { id_role: 5 }, false],
  ['any other role does', { id_role: 2 }, true],
  ['so does an empty role', { id_role: null }, true],
  ['but not an absent one', undefined, false],
])('%s', (_, pivot, expected) => {
  expect(isValidatorInDepartment({ pivot })).toBe(expected)
})
