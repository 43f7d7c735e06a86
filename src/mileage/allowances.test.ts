import { expect, test } from 'vitest'
import { type Modules, register } from '../core/registry'
import { saveJSONInLocalStorage } from '../core/storage'
import { getAllowanceAmountValue } from './allowances'

const tariffs = [
  { id: 3, default: true, pivot: { amount: 20 } },
  { id: 5, default: false, pivot: { amount: 30 } },
]

test.each<[tariff: unknown, hasSpent: boolean, spent: number | string | undefined, paid: unknown]>([
  [5, false, undefined, 30],
  [null, false, undefined, 20],
  [-1, false, undefined, undefined],
  ['5', false, undefined, undefined],
  [5, false, 25, 30],
  [5, true, 25, 25],
  [5, true, '25', '25'],
  [5, true, 35, 30],
  [5, true, '', 30],
  [5, true, 'much', 30],
])('who has tariff %j is paid; up to what was spent: %j, %j -> %j', (tariff, hasSpent, spent, paid) => {
  const settings = { settings: { app: { use_ocr_amount_for_allowances: hasSpent } } }
  saveJSONInLocalStorage({ id: 1, active_company: 11, companies: [{ id: 11, settings }] }, 'current_user')
  register('userRepository', { getCurrentUserAllowanceTariffId: () => tariff } as unknown as Modules['userRepository'])
  expect(getAllowanceAmountValue(tariffs, spent)).toBe(paid)
})
