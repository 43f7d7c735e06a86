import { expect, test } from 'vitest'
import { ExpenseState, expenseListModel, State, stateModel } from './state_models'
import { Store } from './store'

test('paths create what is missing, and null counts as there', () => {
  const model = new State()
  model.setData([1], 'search.selectedStatuses')
  model.setData(null, 'lines[1].amount')
  expect(model.getData()).toEqual({ search: { selectedStatuses: [1] }, lines: [undefined, { amount: null }] })
  expect(model.hasData('lines.1.amount')).toBe(true)
  expect(model.getData('lines.7.amount')).toBeUndefined()
})

test('a model takes its own shape with the first reset', () => {
  expect(expenseListModel.getData()).toEqual({})
  stateModel('expenseListModel').resetData()
  expect(expenseListModel.getData()).toEqual([])
  expect(() => stateModel('toString')).toThrow('toString')
})

test('alerts made on the phone go out without their id', () => {
  const alert = {
    alert_types_id: 1,
    alert_types_company_id: 2,
    company_id: 3,
    level_id: 4,
    alert_level: { id: 4, color: '' },
  }
  const sent = { alert_types_id: 1, alert_types_company_id: 2, company_id: 3, level_id: 4 }
  expect(
    new ExpenseState().mapAlerts([
      { ...alert, id: 'localId_1', active: false },
      { ...alert, id: 8, active: true },
    ]),
  ).toEqual([
    { ...sent, active: 0 },
    { ...sent, active: '1', id: 8 },
  ])
})

test('the store keeps records and lists only', () => {
  Store.setData('list', [])
  Store.setData('empty', 0)
  Store.setData('number', 5)
  expect([Store.getData('list'), Store.getData('number'), Store.getData('toString')]).toEqual([[], null, null])
  expect([Store.hasData('empty'), Store.remove('empty'), Store.remove('list')]).toEqual([false, false, true])
})
