import type { LocalizedMessage } from '../core/records/alert'
import { getCurrentLanguage } from '../ui/localization'
import { shortAmount } from '../ui/values/amounts'

/** A text that the company has written, in the user's language or else in Spanish. */
export const messageOf = (message: LocalizedMessage | undefined): string | undefined =>
  message?.[getCurrentLanguage()] || message?.es

/** Figures are written as all amounts are. */
export const wordOf = (value: unknown): string => (typeof value === 'number' ? shortAmount(value) : String(value ?? ''))

/** Puts values in the place of their names, which stand between percent signs. */
export const fillMessage = (text: string, values: Record<string, unknown>): string =>
  text.replace(/%(.*?)%/g, (_, name: string) => {
    const value = values[name]
    // A form has its amount as a text.
    return value ? wordOf((name === 'amount' && Number(value)) || value) : ''
  })
