import { get } from 'lodash-es'
import { round } from '../../ui/values/numbers'
import { type Checked, dateOf, numberOf, type Rule, storedCopy } from './rule'

interface ChangedReading {
  controlled_fields?: string[] | null
  /** How many of them have to differ. */
  matches_number?: number | null
  /** In per cent of the amount that was read. */
  amount_tolerance?: number
}

/** A time without its seconds. */
const cleanTime = (time: unknown) => String(time).split(':').slice(0, 2).join(':')

/** Expenses of earlier versions may have read it with slashes. */
const dayOf = (date: unknown) => String(date).slice(0, 10).replaceAll('/', '-')

/** In the currency of the receipt. */
const paid = ({ rate_amount, amount }: Checked): number => numberOf(rate_amount) || numberOf(amount)

function isChanged(field: string, read: unknown, element: Checked): boolean {
  if (field === 'amount') return paid(element) !== numberOf(read)
  if (field === 'date') return Boolean(element.date) && dayOf(element.date) !== dayOf(read)
  if (field === 'hour') return dateOf(element.date)?.format('HH:mm') !== cleanTime(read)
  const value: unknown = get(element, field) ?? ''
  // The reading has "12.50" where the form has 12.5.
  return typeof value === 'number' ? value !== numberOf(read) : value !== read
}

/** The user has corrected what was read from the picture, or made it up. */
export const changedReading: Rule<ChangedReading> = {
  isBroken({ controlled_fields, matches_number = 1, amount_tolerance = 0 }, element, context) {
    if (!context.expenses) return undefined
    const stored = storedCopy(context)
    const reading = stored ? stored.ocr : context.ocr
    if (!reading || !matches_number) return false
    const controlled = controlled_fields ?? []
    const wasRead = (field: string) => get(reading, field) && !(field === 'date' && reading.unread_date)
    const changed = controlled.filter((field) => wasRead(field) && isChanged(field, get(reading, field), element))
    if (controlled.length > 0 && changed.length >= matches_number) return true
    const amount = numberOf(reading.amount)
    const difference = Math.abs(amount - paid(element))
    // Without a picture, or off line, no amount was read: it compares with nothing.
    if (!(amount_tolerance > 0) || Number.isNaN(difference)) return false
    // 1 - 0.9 is a little less than 0.1.
    return round(difference, 6) >= round((Math.abs(amount) * amount_tolerance) / 100, 6)
  },
}
