import { expect, test } from 'vitest'
import { computeField } from './computed_fields'

const user = { id: 7, name: 'Ana', companies: [{ name: 'Norte' }], card: null }
const fallback = 'fallback'

test.each([
  ['user.name', { user }, fallback],
  ['$user.name', { current_user: user }, 'Ana'],
  ['$user.companies[0].name', { user }, 'Norte'],
  ['$current_user.id', { user: null, current_user: user }, 7],
  ['$user.id', { user: null, current_user: user }, fallback],
  ['$user', { user }, user],
  ['$user.card', { user }, null],
  ['$user.card.id', { user }, fallback],
  ['$element.amount', { element: { amount: 0 } }, 0],
  ['$sheet.travel_id', { sheet: { travel_id: null } }, null],
  ['$sheet.travel_id', { sheet: {} }, fallback],
  ['$sheet.travel_id', {}, fallback],
  ['$company', null, null],
  ['$', { user }, fallback],
  ['$nobody', { user }, fallback],
  ['$user.constructor.name', { user }, fallback],
  [12, { user }, fallback],
])('%s', (expression, context, expected) => {
  expect(computeField(expression, context, fallback)).toEqual(expected)
})
