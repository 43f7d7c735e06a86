import { escapeMarkup, type Helpers, safeMarkup } from '../templates'

const text = (value: unknown) => String(value ?? '')

export const textHelpers: Helpers = {
  concat: (first: unknown, second: unknown) =>
    typeof first === 'number' && typeof second === 'number' ? first + second : text(first) + text(second),

  /** The first occurrence only. */
  replace: (value: unknown, search: unknown, replacement: unknown) =>
    text(value).replace(text(search), () => text(replacement)),

  breaklines: (value: unknown) => safeMarkup(escapeMarkup(text(value)).replace(/\r\n|\n|\r/g, '<br>')),

  /**
   * A text without its tags. The title of a screen is markup kept in an attribute, so a name in it must be
   * escaped once more: `{{jsonToString (escapeHTMLString name)}}`.
   */
  escapeHTMLString: (value: unknown) => safeMarkup(escapeMarkup(text(value).replace(/<[^>]*>?/g, ''))),

  cleanStringEmojis: (value: unknown) => text(value).replace(/[\u{1F000}-\u{1F9FF}]/gu, ''),

  parseUrl(link?: string | null) {
    if (!link) return '#'
    return /^https?:\/\//i.test(link) ? link : `https://${link}`
  },

  getValueOrElse: (value: unknown, fallback: unknown) => value || fallback,
}
