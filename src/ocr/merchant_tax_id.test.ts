import { expect, test } from 'vitest'
import { saveJSONInLocalStorage } from '../core/storage'
import { selectBestCandidateCif } from './merchant_tax_id'

test('the customer on a receipt is not its merchant', () => {
  const found = [{ value: 'B 99' }, { value: 'B1', info: { valid: false } }, { value: 'B2', info: { valid: true } }]
  expect(selectBestCandidateCif(found, 'b-99')).toBe('B2')
  expect(selectBestCandidateCif(found.slice(0, 1), 'B99')).toBeNull()
  saveJSONInLocalStorage({ settings: { settings: { app: { allow_cif_from_same_company: true } } } }, 'current_user')
  expect(selectBestCandidateCif(found.slice(0, 1), 'B99')).toBe('B 99')
})
