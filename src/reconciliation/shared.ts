import { globalConfig } from '../core/config/global'
import { addConditions, addHelpers } from '../ui/templates'
import { largeAmount, smallAmount } from '../ui/values/amounts'
import type { Amount } from '../ui/values/numbers'
import { canConciliateMismatches, canManuallyConciliate } from './grants'

const { defaultCurrencySymbol } = globalConfig.rates

addHelpers({
  getConciliationAmount: (amount: Amount, currency?: string | null) =>
    largeAmount(amount, 2, currency || defaultCurrencySymbol),
  getConciliationAmountSmall: (amount: Amount, currency?: string | null) =>
    smallAmount(amount, 2, currency || defaultCurrencySymbol),
})
addConditions({ canManuallyConciliate, canConciliateMismatches })
