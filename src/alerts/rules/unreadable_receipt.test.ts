import { expect, test, vi } from 'vitest'
import type { Alert, AlertTypesCompany } from '../../core/records/alert'
import { networkInfoProvider } from '../../core/requests/network_info'
import { evaluateOcrUnreadable, unreadableReceipt } from './unreadable_receipt'

const isOnline = vi.spyOn(networkInfoProvider, 'isOnline').mockReturnValue(true)

/** Only the amount could be read. */
const ocr = { local_path: 'a.jpg', amount: 0, date: '', cif: null }
const fields = ['amount', 'date', 'cif']

test.each<[what: string, rule: object, missing: string[] | undefined]>([
  ['at least two of its fields', { fields, missing_count: { min: 2 } }, ['date', 'cif']],
  ['exactly one', { fields, missing_count: 1 }, undefined],
  ['any of two', { fields, missing_fields: ['amount', 'ocr.cif'], operator: 'Any' }, ['cif']],
  ['both of two', { fields, missing_fields: ['amount', 'cif'] }, undefined],
  ['one that it does not look at', { specificFields: ['amount'], missing_fields: ['date'] }, undefined],
  ['some of all that count', { anyField: true, numMatches: 3 }, ['date', 'cif', 'ticket_num']],
  ['nothing at all', { fields }, undefined],
])('a condition on %s', (_what, rule, missing) => {
  const config = { ocr_rules: [rule], fieldsToCheck: [...fields, 'number'] }
  expect(evaluateOcrUnreadable(config, ocr, {})[0]?.missing).toEqual(missing)
})

const type = { id: 9, company_id: 11, alert_types_id: 8, alert_level: { id: 1 } } as AlertTypesCompany
const config = {
  ocr_rules: [
    { id: 'date', specificFields: ['date'], missing_count: 1, level_id: 3, description: '%numMissing% gone' },
    { id: 'cif', specificFields: ['cif'], missing_count: 1 },
  ],
}
const alertsAfter = (reading: object | undefined, alerts: Alert[] = []) =>
  unreadableReceipt.changeAlerts!(type, config, { alerts }, reading ? { ocr: { ...reading } } : {})

test('each condition has one alert, however often it is met, and loses it once it is not', () => {
  const first = alertsAfter(ocr)
  expect(first).toMatchObject([
    { level_id: 3, description: '%numMissing% gone', extra_data: { rule_id: 'date', missing_count: 1 } },
    { level_id: 1, extra_data: { rule_id: 'cif' } },
  ])
  expect(alertsAfter(ocr, first)?.map(({ id }) => id)).toEqual(first?.map(({ id }) => id))
  expect(alertsAfter({ ...ocr, cif: 'B1' }, first)).toHaveLength(1)
  expect(alertsAfter(undefined, first)).toEqual(first)
  expect(alertsAfter({ local_path: 'a.jpg', unread: true }, first)).toEqual([])
  isOnline.mockReturnValueOnce(false)
  expect(alertsAfter(ocr, first)).toEqual([])
})
