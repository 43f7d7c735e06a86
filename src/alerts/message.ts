import type { LocalizedMessage } from '../core/records/alert'
import { getCurrentLanguage } from '../ui/localization'

/** A text that the company has written, in the user's language or else in Spanish. */
export const messageOf = (message: LocalizedMessage | undefined): string | undefined =>
  message?.[getCurrentLanguage()] || message?.es

/** Puts values in the place of their names, which stand between percent signs. */
export const fillMessage = (text: string, values: Record<string, unknown>): string =>
  text.replace(/%(.*?)%/g, (_, name: string) => String(values[name] || ''))
