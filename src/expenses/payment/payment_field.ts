import { globalConfig } from '../../core/config/global'
import { features } from '../../core/features'
import type { Card } from '../../core/records/card'
import type { Category } from '../../core/records/category'
import type { Entity } from '../../core/records/entity'
import type { Expense } from '../../core/records/expense'
import type { PaymentMethod } from '../../core/records/payment_method'
import { modules } from '../../core/registry'
import { expenseModel } from '../../core/state_models'
import { comesFromAnRobotExpense, comesFromAnZelCardExpense } from '../external_source'
import { getTicketParam } from '../form_values'
import {
  getAvailablePaymentMethodsBySettingAndCategory,
  getDefaultPaymentMethod,
  getPaymentMethodsByEntity,
} from './payment_method_rules'
import { getPaymentMethodById } from './payment_methods'
import { isConciliated } from './reconciliation_status'

const { tarjeta } = globalConfig.tickets.payment_method_ids

/** What the template data of a form say of the ways to pay. */
interface PaymentData {
  current_payment_method?: PaymentMethod | null
  /** Those of the expense's type. */
  active_payment_methods?: PaymentMethod[]
  /** Those that the company and the category allow. */
  available_payment_methods?: PaymentMethod[]
}

interface FormData extends PaymentData {
  ticket: Partial<Expense>
  /** An approver looks at it. */
  myTeamMode?: boolean
}

const has = (methods: PaymentMethod[], method?: PaymentMethod | null) => methods.some(({ id }) => id === method?.id)

/** Adds what the payment field needs to the template data of an expense form. */
export function setExpenseTemplateDataPaymentMethod<Data extends { ticket: Partial<Expense> }>(
  data: Data,
  isNew: boolean,
  entity: Entity,
  category?: Category | null,
): Data & PaymentData {
  const { ticket } = data
  const ofType = getPaymentMethodsByEntity(Number(ticket.type_id), true)
  const isStored = Boolean(!isNew && ticket.payment_method_id) || comesFromAnZelCardExpense()
  const chosen = ofType.find(({ id }) => String(id) === expenseModel.getData('payment_method'))
  const stored = isStored ? getPaymentMethodById(ticket.payment_method_id) : undefined
  const current = chosen ?? (isStored ? stored : getDefaultPaymentMethod(entity, ticket.payment_method_id))
  const isFirstCard = !isStored && current?.id === tarjeta && !ticket.card_id
  return {
    ...data,
    ticket: {
      ...ticket,
      payment_method_id: current?.id ?? null,
      card_id: isFirstCard ? modules.userController.getCurrentUserDefaultCardId() : ticket.card_id,
    },
    current_payment_method: current ?? null,
    // One that is no longer in use stays with the expenses that were paid with it.
    active_payment_methods: stored && !has(ofType, stored) ? [stored, ...ofType] : ofType,
    available_payment_methods: getAvailablePaymentMethodsBySettingAndCategory(category),
  }
}

/** Beside two methods there is room for one more, or for the way to all others. */
const ROOM = 3

/** What the payment field of an expense form shows; nothing where there is no way to pay for its type. */
export function paymentField(data: FormData, isLocked: boolean) {
  const { ticket, myTeamMode = false, active_payment_methods: active = [] } = data
  const { available_payment_methods: available = [], current_payment_method: current } = data
  if (active.length === 0) return undefined
  const isNew = ticket.id == null || comesFromAnRobotExpense()
  const selected = isNew && !has(available, current) ? available[0] : current
  const isFixed = isLocked || !canChangePaymentType(ticket)
  const isReconciled = isConciliated(ticket)

  const buttons = active.length > ROOM ? active.slice(0, ROOM - 1) : active
  const others = active.slice(buttons.length)
  const isAmongOthers = Boolean(selected) && !has(buttons, selected)
  return {
    selected,
    isLocked,
    buttons: (myTeamMode ? [] : buttons).map((method) => {
      const isAvailable = has(available, method)
      const isDimmed = isLocked || isReconciled || !isAvailable
      return {
        ...method,
        isDimmed,
        isSelected: method.id === selected?.id && !(isDimmed && isNew),
        isFixed: isFixed || !isAvailable,
      }
    }),
    others: others.length > 0 &&
      !myTeamMode && {
        ids: others.map(({ id }) => id).join(),
        available: available.map(({ id }) => id).join(),
        isSelected: isAmongOthers,
        isDimmed: isLocked || isReconciled,
        isFixed,
      },
    /** Chosen, but none of the buttons. */
    shown: myTeamMode || isAmongOthers ? selected : undefined,
    bankCard: features.hasFeature(features.FEATURE_CARDS) && !ticket.zel_card_id && cardOf(ticket, selected),
    companyCard: features.hasFeature(features.FEATURE_ZEL_CARDS) && ticket.zel_card_id && { id: ticket.zel_card_id },
  }
}

/** False for what was reconciled with the movements of a card, and for what a company card has paid. */
const canChangePaymentType = ({ movement_ids, zel_card_id }: Partial<Expense>): boolean =>
  !movement_ids?.length && !zel_card_id

/** The bank card that has paid, as long as a card method is chosen. */
function cardOf({ card_id, card }: Partial<Expense>, method?: PaymentMethod | null): { id: string; card?: Card } {
  const id = method?.is_card ? String(getTicketParam('card_id', card_id)) : ''
  const cards = [card, ...modules.userController.getUserCards(id)]
  return { id, card: cards.find((each) => String(each?.id) === id) ?? undefined }
}
