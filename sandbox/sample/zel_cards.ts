import type { ZelCardCompany } from '../../src/core/records/company.ts'
import type { Expense } from '../../src/core/records/expense.ts'
import type { ZelCard, ZelCardLimit, ZelCardMccGroup, ZelCardMovement } from '../../src/core/records/zel_card.ts'
import { at, daysAgo, stamp } from './dates.ts'

type Provider = ZelCard['provider']

/** Where Brisaluz gets its cards from. */
export const cardProgrammes = (): ZelCardCompany[] => [
  { id: 511, provider: { id: 'SWAN', features: [{ name: 'limits' }] }, provider_business_token: 'swan-brisaluz' },
  {
    id: 512,
    provider: { id: 'HUBUC', features: [{ name: 'limits' }, { name: 'see-card-balance' }] },
    provider_business_token: 'hubuc-brisaluz',
  },
  { id: 513, provider: { id: 'CAIXA_MONEY_TO_PAY', features: [] }, provider_business_token: 'caixa-brisaluz' },
]

/** Families of merchants: the codes of their trades, and the category that an expense there usually has. */
const families: [name: string, icon: string, codes: number[], categories: number[]][] = [
  ['Restaurantes', 'icon-catering', [5812, 5814, 5411], [101, 102, 103]],
  ['Transporte', 'icon-transport', [4121, 4112, 4511, 4131, 7512], [141, 142, 143, 144, 7]],
  ['Hoteles', 'icon-accommodation', [7011], [151, 152]],
  ['Gasolineras', 'icon-gas', [5541, 5542], [6]],
  ['Aparcamientos y peajes', 'icon-parking', [7523, 4784], [2, 3]],
]

const providers: Provider[] = ['SWAN', 'HUBUC', 'CAIXA_MONEY_TO_PAY']

export const mccGroups = (): ZelCardMccGroup[] =>
  providers.flatMap((provider, turn) =>
    families.map(([name, icon, mcc_list], index) => ({ id: 521 + turn * 10 + index, name, icon, provider, mcc_list })),
  )

const tradeOf = (category: number | null) =>
  String(families.find(([, , , categories]) => categories.includes(category ?? -1))?.[2][0] ?? 5999)

const limit = (id: number, window: number, amount: number, more: Partial<ZelCardLimit> = {}): ZelCardLimit => ({
  id,
  type: 0,
  window,
  amount,
  active: true,
  limit_type: 1,
  mcc_group_id: null,
  mcc_group: null,
  mid_group_id: null,
  mid_group: null,
  ...more,
})

const ofGroup = (group?: ZelCardMccGroup) => ({ mcc_group_id: group?.id, mcc_group: group })
const sign = '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 4 4"><path fill="#727cc6" d="M0 0h4v4H0z"/></svg>'
const station = {
  id: 571,
  name: 'Estación de servicio La Safor',
  url_image: `data:image/svg+xml,${encodeURIComponent(sign)}`,
}

function usualLimits(first: number, provider: Provider): ZelCardLimit[] {
  const [restaurants, , , petrol] = mccGroups().filter((group) => group.provider === provider)
  return [
    limit(first, 0, 400),
    limit(first + 1, 2, 2000),
    limit(first + 2, 2, 450, ofGroup(restaurants)),
    limit(first + 3, 0, 60, ofGroup(restaurants)),
    limit(first + 4, 2, 300, ofGroup(petrol)),
    limit(first + 5, 2, 250, { limit_type: 2, mid_group_id: station.id, mid_group: station }),
    limit(first + 6, 3, 250, { type: 1 }),
  ]
}

function card(id: number, provider: Provider, description: string, digits: string, more: Partial<ZelCard>) {
  return {
    id,
    user_id: 101,
    provider,
    zel_card_state: 'ACTIVE' as const,
    zel_card_state_reason: null,
    zel_card_pin_request_timestamp: null,
    onboarding_completed: true,
    zel_card_type: 0,
    description,
    card_pan_last_four_digits: digits,
    zel_card_user_token: `user-${id}`,
    zel_card_provider_card_token: `card-${id}`,
    zel_card_company_id: 511 + providers.indexOf(provider),
    limits: usualLimits(id * 10, provider),
    /** Stands on the back of the card. */
    control_code: `48${id}07${id}`,
    ...more,
  }
}

export type OwnedZelCard = ReturnType<typeof card>

const untouched = { zel_card_state: 'UNACTIVATED', onboarding_completed: false } as const

/** One card in each state, and of each platform. The app shows the newest, which comes last, first. */
export const zelCards = (): OwnedZelCard[] => [
  card(509, 'SWAN', 'Tarjeta de ferias', '5520', {
    zel_card_state: 'SUSPENDED',
    zel_card_state_reason: 'CARD_PIN_RETRY_WAITING_FOR_ACTIVATION',
    zel_card_pin_request_timestamp: stamp(at(daysAgo(-1), 9)),
  }),
  card(508, 'SWAN', 'Tarjeta de formación', '4417', { zel_card_state: 'SUSPENDED_BY_NON_OWNER' }),
  card(507, 'SWAN', 'Tarjeta antigua', '1094', { zel_card_state: 'TERMINATED' }),
  card(506, 'CAIXA_MONEY_TO_PAY', 'Tarjeta prepago', '8830', { limits: [] }),
  card(505, 'HUBUC', 'Tarjeta de obra', '2276', {}),
  card(504, 'HUBUC', 'Tarjeta de viajes', '6041', untouched),
  card(503, 'SWAN', 'Suscripciones', '9152', { zel_card_type: 1, zel_card_state: 'SUSPENDED' }),
  card(502, 'SWAN', 'Tarjeta nueva', '3308', untouched),
  card(501, 'SWAN', 'Tarjeta de gastos', '7719', {}),
]

/** Some of the newest payments by card were made with the company's. */
export function withCardPayments(expenses: Expense[]): void {
  const paid = expenses.filter(
    (one) => one.payment_method_id === 2 && one.source === 'SOURCE_APP' && one.remote_uri && !one.locked_for_edit,
  )
  const byCard = paid.filter((_, index) => index % 4 === 1).slice(0, 24)
  for (const [index, expense] of byCard.entries()) {
    Object.assign(expense, {
      source: 'SOURCE_ZEL_CARD',
      zel_card_id: index % 6 === 4 ? 505 : 501,
      card_id: null,
      conciliation_status: 4,
      description: `COMPRA ${expense.name?.toUpperCase()}`,
    })
  }
}

export type OwnedMovement = ZelCardMovement & { zel_card_id: number }

/** What the cards' platforms know of each payment, newest first; some were refused, and some came back. */
export function cardMovements(expenses: Expense[]): OwnedMovement[] {
  const ofCards = expenses.filter((one) => one.zel_card_id)
  for (const [index, expense] of ofCards.entries())
    Object.assign(expense, { movement_ids: [{ movement_id: `z${index + 1}` }] })
  const paid = ofCards.map(
    ({ _id, zel_card_id, date, amount, name, description, category_id, currency, rate_amount }, index) => ({
      _id: `z${index + 1}`,
      zel_card_id: zel_card_id!,
      mov_date: date!,
      amount,
      status: index === 0 ? ('PENDING' as const) : ('COMPLETED' as const),
      action: 'PURCHASE',
      card_acceptor: { name: name ?? description ?? '', mcc: tradeOf(category_id) },
      currency_conversion: rate_amount
        ? { original_amount: Number(rate_amount), original_currency_code: currency ?? '' }
        : null,
      atm_withdrawal: false,
      expense_ids: [{ expense_id: _id }],
    }),
  )
  const other = (id: number, ago: number, amount: number, name: string, more: Partial<OwnedMovement> = {}) => ({
    _id: `z${id}`,
    zel_card_id: 501,
    mov_date: stamp(at(daysAgo(ago), 12, 40)),
    amount,
    status: 'COMPLETED' as const,
    action: 'PURCHASE',
    card_acceptor: { name, mcc: '5999' },
    currency_conversion: null,
    atm_withdrawal: false,
    expense_ids: [],
    ...more,
  })
  return [
    ...paid,
    other(901, 3, 612, 'ELECTRONICA DELTA', { status: 'DECLINED' }),
    other(902, 6, 60, 'CAJERO PLAZA DEL AYUNTAMIENTO', { atm_withdrawal: true, action: 'ATM' }),
    other(903, 9, -18.9, 'LIBRERIA CERVANTES', { action: 'FUNDING' }),
    other(904, 15, 42.5, 'HOTEL LA ALAMEDA', { status: 'CANCELLED' }),
    ...[5, 35, 66].map((ago, index) => other(911 + index, ago, 11.99, 'NUBE DE DATOS', { zel_card_id: 503 })),
    other(921, 12, 48.2, 'GASOLINERA LA SAFOR', {
      zel_card_id: 506,
      card_acceptor: { name: 'GASOLINERA LA SAFOR', mcc: '5541' },
    }),
  ].sort((a, b) => (a.mov_date < b.mov_date ? 1 : -1))
}
