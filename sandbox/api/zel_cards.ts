/*
 * Plays a company's card service out of the sandbox's state. Most requests with an `:id` start in
 * `named`, which finds the caller's own card or answers that there is none; those with a `:token`
 * pass `checkBusiness` first. Changes are written onto the card in the state, and the card goes
 * out through `shown`, with balances that `limitsOf` works out afresh from the movements each
 * time. Steps that belong to a platform only give back the address of a page.
 */
import { sumBy } from 'lodash-es'
import type { ZelCardLimit } from '../../src/core/records/zel_card.ts'
import { caller, companyId } from '../access.ts'
import { invalid, message, notFound, ok, unauthorized } from '../answers.ts'
import type { Call, Requests } from '../call.ts'
import { related } from '../relations.ts'
import { dayOf } from '../sample/dates.ts'
import { money } from '../sample/spending.ts'
import type { OwnedZelCard } from '../sample/zel_cards.ts'

/** What the e-mail says when a card is to get another PIN. */
const pinCode = '12345'

/** The cards that a company hands out, and what the API passes on of their platforms. */
export const zelCards: Requests = {
  'GET /api/zel-card': (call) => {
    const user = caller(call)
    companyId(call, user)
    // "ACTIVE,SUSPENDED" lets two states through. Without the parameter all states pass, while an
    // empty one asks for a state named '' and so doesn't mean all.
    const states: string[] | undefined = call.query.zel_card_states?.split(',')
    const own = call.state.zel_cards.filter(
      (card) => card.user_id === user.id && (!states || states.includes(card.zel_card_state)),
    )
    return ok(own.map((card) => shown(call, card)))
  },
  'GET /api/zel-card/mcc-groups': (call) => {
    companyId(call)
    return ok(call.state.mcc_groups)
  },
  'POST /api/companies/:id/actions/check-limits': (call) => {
    companyId(call)
    return ok({ amount_month_limit: 2500, amount_day_limit: 500 })
  },

  'GET /api/zel-card/:id/actions/get-card-balances': (call) => ok(limitsOf(call, named(call))),
  'GET /api/zel-card/business/:token/actions/get-business-balance': (call) => {
    checkBusiness(call)
    return ok({ gpa: [{ amount: 18_420.55 }, { amount: 18_733.05 }] })
  },
  'POST /api/zel-card/business/:token/actions/get-transactions': (call) => {
    checkBusiness(call)
    const user = caller(call)
    // The holder is compared too, so the token of somebody else's card is answered like an unknown
    // one.
    const card = call.state.zel_cards.find(
      (one) => one.zel_card_provider_card_token === call.query.card_token && one.user_id === user.id,
    )
    if (!card) throw notFound()
    return ok(movementsOf(call, card).map(({ zel_card_id, ...movement }) => movement))
  },
  /** The phone adds up the movements itself, and tells when the sums differ. */
  'POST /api/zel-card/:id/actions/register-balance-error': (call) => {
    // Called only for its checks; the report itself isn't stored.
    named(call)
    return ok()
  },

  'POST /api/zel-card/:id/actions/get-onboarding-user-url': (call) => ok({ url: page(call, 'onboarding') }),
  'POST /api/zel-card/:id/actions/set-onboarding-completed': (call) => {
    const card = named(call)
    if (card.zel_card_state === 'UNACTIVATED') throw unauthorized()
    // `Object.assign` changes the card in the state and returns that same object, so the answer
    // shows what later requests will find.
    return ok(shown(call, Object.assign(card, { onboarding_completed: true })))
  },

  /** SWAN asks the holder on a page of its own before a card can be used; the others take the API's word. */
  'POST /api/zel-card/:id/actions/updateCardState': (call) => {
    const card = named(call)
    const { state, control_code } = call.fields
    if (state !== 'ACTIVE' && state !== 'SUSPENDED') throw invalid({ state: [message.wrong] })
    // From these two states the holder can neither activate nor suspend the card.
    if (card.zel_card_state === 'TERMINATED' || card.zel_card_state === 'SUSPENDED_BY_NON_OWNER') throw unauthorized()
    // Here the card keeps its state, since only an address goes back. Suspending a SWAN card
    // doesn't come this way and takes effect at once, below.
    if (state === 'ACTIVE' && card.provider === 'SWAN') {
      const isNew = card.zel_card_state === 'UNACTIVATED'
      // The control code matters only for the first activation; a suspended card gets its page
      // without one.
      if (isNew && control_code !== card.control_code) throw invalid({ control_code: [message.wrong] })
      return ok({ consentUrl: page(call, isNew ? 'activation' : 'reactivation') })
    }
    return ok(shown(call, Object.assign(card, { zel_card_state: state })))
  },

  'POST /api/zel-card/:id/actions/init-change-pin-request': (call) => ok({ success: named(call).provider === 'HUBUC' }),
  'POST /api/zel-card/:id/actions/validate-pin-request-code': (call) => {
    named(call)
    return ok({ success: call.fields.zel_card_pin_control_code === pinCode })
  },
  'POST /api/zel-card/:id/actions/get-one-time-token': (call) => ok({ token: `once-${named(call).id}` }),
  'POST /api/zel-card/:id/actions/view-zel-card-pin': (call) => ok({ consent: { consentUrl: page(call, 'pin') } }),
  'POST /api/zel-card/:id/actions/view-zel-card-info': (call) => ok({ consent: { consentUrl: page(call, 'number') } }),
  'POST /api/zel-card/:id/actions/create-3ds-questions': (call) => {
    named(call)
    const { questions } = call.fields
    // The set counts different questions, so the same one asked twice leaves two of three and is
    // refused. Without `questions` the size is 0, and `every` below isn't reached.
    const keys = new Set(questions?.map((one: { question: string }) => one.question))
    const isComplete = keys.size === 3 && questions.every((one: { answer: string }) => one.answer)
    if (!isComplete) throw invalid({ questions: [message.wrong] })
    return ok({ success: true })
  },
}

function named(call: Call): OwnedZelCard {
  const user = caller(call)
  companyId(call, user)
  // An id that isn't a number becomes NaN, which equals no card's id, and ends as not found.
  const card = call.state.zel_cards.find((one) => one.id === Number(call.params.id) && one.user_id === user.id)
  if (!card) throw notFound()
  return card
}

function shown(call: Call, card: OwnedZelCard) {
  // `control_code` must stay out of the answer: the holder has to enter it to activate the card.
  const { user_id, control_code, ...known } = card
  // The balance moves from the limit itself into `pivot`, where the client gets it as a plain
  // amount.
  const limits = limitsOf(call, card).map(({ balance, ...limit }) => ({
    ...limit,
    pivot: { balance: balance?.amount },
  }))
  return related('zelCard', { ...known, limits }, call.query.with ?? 'limits,limits.mccGroup,limits.midGroup', call)
}

/** The page of a platform that the app opens beside itself. */
const page = (call: Call, step: string) => `http://${call.host}/sandbox/cards/${named(call).id}/${step}`

/** The company's token at the platform stands in the address and in a header. */
function checkBusiness(call: Call): void {
  const company = call.state.companies.find((one) => one.id === companyId(call))
  // The token must belong to the caller's company and also match the header; either alone isn't
  // enough.
  const isKnown = company?.zel_card_companies?.some((one) => one.provider_business_token === call.params.token)
  if (!isKnown || call.headers.business !== call.params.token) throw unauthorized()
}

const movementsOf = ({ state }: Call, card: OwnedZelCard) =>
  state.zel_card_movements.filter((one) => one.zel_card_id === card.id)

/** With what is left of each: the limit less what was paid in its period, to its merchants. */
function limitsOf(call: Call, card: OwnedZelCard): ZelCardLimit[] {
  const today = dayOf(new Date())
  return (card.limits ?? []).map((limit) => {
    // Window 0 counts from today, any other from the first of the month: on 2026-03-17 that is
    // 2026-03-01. Dates written this way sort as text, so `>=` is enough below.
    const from = limit.window === 0 ? today : `${today.slice(0, 7)}-01`
    // Pending payments already use up the limit, those of other statuses don't. A limit without a
    // merchant group counts payments to every merchant.
    const spent = movementsOf(call, card).filter(
      ({ mov_date, status, card_acceptor }) =>
        mov_date >= from &&
        (status === 'PENDING' || status === 'COMPLETED') &&
        (!limit.mcc_group || limit.mcc_group.mcc_list.includes(Number(card_acceptor.mcc))) &&
        (!limit.mid_group || limit.mid_group.name === card_acceptor.name),
    )
    // With a limit of 500 and payments of 120.5 and 30, 349.5 is left. The copy keeps the computed
    // balance off the stored limit.
    return { ...limit, balance: { amount: money(limit.amount - sumBy(spent, 'amount')) } }
  })
}
