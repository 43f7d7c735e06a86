import { globalConfig } from '../core/config/global'
import { addConditions, addHelpers } from '../ui/templates'
import { largeAmount, smallAmount } from '../ui/values/amounts'
import { yearUnlessThis } from '../ui/values/months'
import type { Amount } from '../ui/values/numbers'
import { canConciliateMismatches } from './grants'

const { defaultCurrencySymbol } = globalConfig.rates

/** By the state of a reconciliation; a company card's own payments (4) are reconciled by themselves. */
const grounds: Record<number, string | undefined> = { 1: 'bg-c-1', 2: 'bg-c-2', 3: 'bg-c-3', 4: 'bg-c-1' }
/** One that is reconciled leads to its expenses, another can't be. */
const looks: Record<number, string | undefined> = { 1: 'row-more', 2: 'row-more', 3: 'bank-movement-closed' }

addHelpers({
  reconciliationGround: (status: number) => grounds[status] ?? 'bg-c-4',
  yearUnlessThis,
  movementLook: (status: number) => looks[status] ?? '',
  getConciliationAmount: (amount: Amount, currency?: string | null) =>
    largeAmount(amount, 2, currency || defaultCurrencySymbol),
  getConciliationAmountSmall: (amount: Amount, currency?: string | null) =>
    smallAmount(amount, 2, currency || defaultCurrencySymbol),
})
addConditions({ canConciliateMismatches })
