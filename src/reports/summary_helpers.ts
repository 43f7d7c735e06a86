import { addHelpers, type Helpers } from '../ui/templates'

const magnitude = (value: unknown) => Math.abs(Number.parseFloat(String(value))) || 0

/** A share of all that the bars reach, from the lowest to the highest, as a style takes it. */
function percentage(part: number, max: unknown, min: unknown): string {
  const range = magnitude(max) + magnitude(min)
  return (range && (part * 100) / range).toFixed(1)
}

/** Bars of positive amounts begin where those of negative ones end. */
const helpers: Helpers = {
  getBarPercentage: (max: unknown, min: unknown, amount: unknown) => percentage(magnitude(amount), max, min),
  getBarMarginLeftPercentage(max: unknown, min: unknown, amount: unknown) {
    const isNegative = Number.parseFloat(String(amount)) < 0
    return percentage(Math.max(0, magnitude(min) - (isNegative ? magnitude(amount) : 0)), max, min)
  },

  /** Of an amount beside the one that is paid back. */
  getAmountColor(totalAmount: unknown, payableAmount: unknown) {
    const difference = magnitude(totalAmount) - magnitude(payableAmount)
    if (difference === 0) return ''
    return difference > 0 ? 'color-3' : 'c-secondary'
  },
}

addHelpers(helpers)
