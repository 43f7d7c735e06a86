import { expect, test } from 'vitest'
import type { User } from '../../core/records/user'
import { mergeAnswers } from './profile'

const company = (id: number, more: object = {}) => ({ id, name: `Company ${id}`, ...more })

test('a company keeps its own data when the second answer lists one more before it', () => {
  const first = { id: 7, companies: [company(2, { license_id: 4 }), company(3)] } as User
  const second = {
    id: 7,
    companies: [company(1, { cif: 'A1' }), company(3, { cif: 'A3' }), company(2, { cif: 'A2' })],
  } as User

  expect(mergeAnswers(first, second).companies).toEqual([
    company(2, { license_id: 4, cif: 'A2' }),
    company(3, { cif: 'A3' }),
  ])
})

test('what only the first answer tells stays, what the second denies goes', () => {
  const first = { id: 7, language: 'fr', id_role: 3 } as User
  expect(mergeAnswers(first, { id: 7, language: null } as User)).toMatchObject({ language: null, id_role: 3 })
})

test('records in another order are completed by their own, and new ones are added', () => {
  const device = (id: number, more: object = {}) => ({ id, ...more })
  const user = { id: 7, devices: [device(1, { uuid: 'a' }), device(2, { uuid: 'b' })] } as User
  const later = { devices: [device(2, { device_state: 3 }), device(3)] } as Partial<User>
  expect(mergeAnswers(user, later).devices).toEqual([
    device(1, { uuid: 'a' }),
    device(2, { uuid: 'b', device_state: 3 }),
    device(3),
  ])
})
