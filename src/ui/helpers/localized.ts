import { settingsRepository } from '../../core/settings'
import { findText } from '../localization'
import { escapeMarkup, type Helpers, safeMarkup } from '../templates'
import { getEmojiFromIso2CharactersCode } from '../values/texts'

/** A text of the app as an element that a change of language translates in place. */
export const langText = (key: string, classes = ''): string =>
  `<span class="${classes}tag-lang ${escapeMarkup(key)}">${findText(key)}</span>`

const escaped = (params: Record<string, unknown>) =>
  Object.fromEntries(Object.entries(params ?? {}).map(([name, value]) => [name, escapeMarkup(value)]))

/** The app's own texts may hold markup; whatever is put into them or stands in for them is text. */
export const localizedHelpers: Helpers = {
  langText: (key: string) => safeMarkup(langText(key)),
  /** For attributes, and for texts that don't outlive a change of language. */
  getLocalizedText: (key: unknown) => safeMarkup(findText(String(key))),
  getLocalizedTextOrValue: (key: unknown, fallback: unknown) =>
    safeMarkup(findText(String(key), escapeMarkup(fallback))),
  getLocalizedTextWithParams: (key: unknown, params: Record<string, unknown>) =>
    safeMarkup(findText(String(key), '', escaped(params))),
  /** Of the cross that empties a field. */
  nameOfCross: (label: unknown) => safeMarkup(findText('lang-clear-named', '', escaped({ label }))),

  /** A company may have its own word for a thing. */
  getStringFromSettings: (setting: string, key: string) =>
    settingsRepository.getSettings<string | undefined>(setting) || findText(key),
  getFlagEmoji: (countryCode: string) => getEmojiFromIso2CharactersCode(countryCode),
}
