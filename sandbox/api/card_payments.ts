/*
 * Turns one card payment into two records that point at each other: an expense for the card's
 * holder and a pending purchase movement on the card. Both ids are drawn before either record is
 * stored, so that each can carry the other's, and both records share one date.
 */
import type { Expense } from '../../src/core/records/expense.ts'
import { stamp } from '../sample/dates.ts'
import { byCompanyCard } from '../sample/details.ts'
import type { OwnedZelCard } from '../sample/zel_cards.ts'
import { nextId, type State, touch } from '../state.ts'

/** A payment makes a movement and the expense that its holder completes. */
export function pay(state: State, card: OwnedZelCard, amount: number, merchant: string): void {
  // The company is found through the list that holds the card's company id; when none holds it,
  // the expense is stored with company_id undefined.
  const company = state.companies.find(({ zel_card_companies = [] }) =>
    zel_card_companies.some(({ id }) => id === card.zel_card_company_id),
  )
  const expense_id = nextId(state, 'e', state.expenses)
  const movement_id = nextId(state, 'z', state.zel_card_movements)
  const date = stamp(new Date())
  state.expenses.unshift({
    ...byCompanyCard(merchant, card.id),
    _id: expense_id,
    id: expense_id,
    user_id: card.user_id,
    company_id: company?.id,
    date,
    amount,
    currency: 'EUR',
    movement_ids: [{ movement_id }],
    created_at: date,
  } as Expense)
  state.zel_card_movements.unshift({
    _id: movement_id,
    zel_card_id: card.id,
    mov_date: date,
    amount,
    status: 'PENDING',
    action: 'PURCHASE',
    card_acceptor: { name: merchant, mcc: '5812' },
    currency_conversion: null,
    atm_withdrawal: false,
    expense_ids: [{ expense_id }],
  })
  touch(state, card.user_id)
}
