import { escapeMarkup, type Helpers, safeMarkup } from '../templates'

const text = (value: unknown) => String(value ?? '')

export const textHelpers: Helpers = {
  concat: (first: unknown, second: unknown) =>
    typeof first === 'number' && typeof second === 'number' ? first + second : text(first) + text(second),

  /** The first occurrence only. */
  replace: (value: unknown, search: unknown, replacement: unknown) =>
    text(value).replace(text(search), () => text(replacement)),

  /** Where it needs two lines, the second begins with the "@". */
  emailInParts: (address: unknown) => safeMarkup(escapeMarkup(text(address)).replace('@', '<wbr>@')),

  cleanStringEmojis: (value: unknown) => text(value).replace(/[\u{1F000}-\u{1F9FF}]/gu, ''),

  getValueOrElse: (value: unknown, fallback: unknown) => value || fallback,
}
