import { expect, test } from 'vitest'
import { register } from '../core/registry'
import { daysOf } from '../expenses/lists/months'
import { getExpensesGroupedByDay } from './candidate_expenses'
import { selectCard } from './cards'

const expenses = [
  { _id: 'own', card_id: 7, payment_method: 'tarjeta', date: '2024-03-03 10:00:00' },
  { _id: 'other', card_id: 8, payment_method: 'tarjeta', date: '2024-03-03 09:00:00', conciliation_status: 0 },
  { _id: 'fuel', card_id: null, payment_method: 'tarjeta-gas', created_at: '2024-03-04 09:00:00' },
  { _id: 'done', card_id: 7, payment_method: 'tarjeta', date: '2024-03-02 09:00:00', conciliation_status: 4 },
  { _id: 'localId_1', card_id: 7, payment_method: 'tarjeta', date: '2024-03-01 09:00:00' },
]
register('expenseRepository', { getExpensesFromFile: async () => expenses } as never)
register('expenseController', { daysOf } as never)

test.each<[choice: number | undefined, cards: number[], Record<string, string[]>]>([
  [undefined, [6, 7], { '2024-03-03': ['own'] }],
  [1, [6, 7], { '2024-03-03': ['own', 'other'] }],
  [2, [6, 7], { '2024-03-04': ['fuel'], '2024-03-03': ['own', 'other'] }],
  [0, [], {}],
])('choice %s with the cards %j offers %j', async (choice, cards, expected) => {
  register('userController', { getUserCards: () => cards.map((id) => ({ id, product_id: 1 })) } as never)
  selectCard(7)
  const days = Object.entries(await getExpensesGroupedByDay(choice))
  expect(days.map(([day, offered]) => [day, offered.map(({ _id }) => _id)])).toEqual(Object.entries(expected))
})
