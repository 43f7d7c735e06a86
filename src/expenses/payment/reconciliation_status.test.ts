/*
 * Checks when an expense counts as reconciled, and when it can be. The answers depend on the
 * fields of the expense and on flags of its payment method, which is looked up in local storage.
 */
import { beforeAll, expect, test } from 'vitest'
import { saveJSONInLocalStorage } from '../../core/storage'
import { isConciliable, isConciliated } from './reconciliation_status'

const [cash, card, outside] = [1, 2, 3]
// Once is enough, as no test changes the methods.
beforeAll(() => {
  const methods = [{ id: cash }, { id: card, is_card: true }, { id: outside, has_external_conciliation: true }]
  saveJSONInLocalStorage(methods, 'payment_methods')
})

// Movements count even with status 0. Status 5 needs a method with external conciliation as well:
// the card has none, so it stays false.
test.each([
  [{}, false],
  [{ conciliation_status: 0, movement_ids: [] }, false],
  [{ conciliation_status: 0, movement_ids: ['m1'] }, true],
  [{ conciliation_status: 3 }, true],
  [{ conciliation_status: '4' }, true],
  [{ conciliation_status: 5 }, false],
  [{ conciliation_status: 5, payment_method_id: card }, false],
  [{ conciliation_status: '5', payment_method_id: outside }, true],
])('%j is reconciled: %s', (expense, answer) => expect(isConciliated(expense)).toBe(answer))

test.each([
  [{ card_id: null, payment_method_id: cash }, false],
  [{ card_id: 7, payment_method_id: cash }, true],
  [{ payment_method_id: card }, true],
])('%j can be reconciled: %s', (expense, answer) => expect(isConciliable(expense)).toBe(answer))
