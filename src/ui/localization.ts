import settings from 'virtual:settings'
import { readAhead, readAppFile } from '../core/app_files'
import { globalConfig } from '../core/config/global'
import { getCurrentUser } from '../core/current_user'
import { getJSONFromLocalStorage, keyValues, saveJSONInLocalStorage } from '../core/storage'
import type { TextKey } from '../core/text_keys'
import { device } from '../platform/device'
import { setDateLocale } from './dates'

export interface Text {
  key: string
  value: string
}
export interface Language {
  code: string
  label: string
}

const { languages } = globalConfig

/** Begins to read texts and dates before anybody can know the language: nearly always it is the phone's. */
export function readLanguageAhead(): void {
  const code = getUserDeviceLanguage()
  readAhead(languages.uris.available_languages)
  readAhead(dictionaryOf(code))
  void setDateLocale(getFullLanguageCode(code))
}

/** Chooses the language at the start and loads its dictionary: the user's, the company's, the last one, Spanish. */
export async function localize(): Promise<Text[]> {
  const user = getCurrentUser()
  const code = user?.language || user?.companies?.[0]?.language || getCurrentLanguage()
  const known = isLangAvailable(code) ? getDictionary(code, [code]).catch(() => undefined) : undefined
  const [available, texts] = await Promise.all([getAvailableLanguages(), known, useLanguage(code)])
  saveJSONInLocalStorage(
    available.map((language) => language.code),
    'av_langs',
  )
  const dictionary = texts ?? (await getDictionary(code, available).catch(knownTexts))
  storeTexts(dictionary)
  return dictionary
}

/** For somebody whose language the app doesn't speak, on a phone whose language it doesn't speak either. */
async function knownTexts(): Promise<Text[]> {
  const stored = getJSONFromLocalStorage<Text[]>('dictionary', [])
  return stored.length ? stored : getDictionary(languages.default, [languages.default])
}

async function useLanguage(code: string): Promise<void> {
  keyValues.setItem('current_lang', code)
  document.documentElement.lang = getFullLanguageCode(code)
  await setDateLocale(getFullLanguageCode(code))
}

export const getAvailableLanguages = (): Promise<Language[]> => readAppFile(languages.uris.available_languages)

/** The texts of a language; of the device's when the wanted one is not among those available. */
export async function getDictionary(lang?: string, available: (string | Language)[] = []): Promise<Text[]> {
  const isAvailable = available.some((language) => (typeof language === 'string' ? language : language.code) === lang)
  const code = isAvailable && lang ? lang : getUserDeviceLanguage()
  const texts = await readAppFile<Text[]>(dictionaryOf(code))
  return texts.map(({ key, value }) => ({ key, value: value.replace('%support-email%', settings.support_address) }))
}

const dictionaryOf = (code: string): string => languages.uris.dictionaries.replace('code', code)

export const getCurrentLanguage = (): string => keyValues.getItem('current_lang') || languages.default

export const getUserDeviceLanguage = (): string => device.language?.split('-')[0] || languages.default

export const isLangAvailable = (code: string): boolean =>
  getJSONFromLocalStorage<string[]>('av_langs', []).includes(code)

/** The date library's names of the regional variants. */
const fullCodes = new Map(Object.entries({ br: 'pt-br', mx: 'es-mx', pe: 'es-pe', us: 'en-us' }))

export const getFullLanguageCode = (code: string): string => fullCodes.get(code) ?? code

/** False when the language is not available, or another one was chosen before its texts were there. */
export async function changeCurrentLanguage(code: string): Promise<boolean> {
  if (!isLangAvailable(code)) return false
  await useLanguage(code)
  const dictionary = await getDictionary(code, [code])
  if (code !== getCurrentLanguage()) return false
  storeTexts(dictionary)
  setLocalizedTexts(dictionary)
  return true
}

/** Re-translates what the page shows: the elements "tag-lang", by the key among their classes. */
export function setLocalizedTexts(dictionary: Text[]): void {
  const texts = byKey(dictionary)
  for (const element of document.body.querySelectorAll<HTMLElement>('.tag-lang')) {
    const key = [...element.classList].findLast((name) => texts.has(name))
    if (key) translate(element, key, texts.get(key)!)
  }
}

function translate(element: HTMLElement, key: string, text: string): void {
  const { originalTitle, value, valueLangTranslationKey } = element.dataset
  if (element.title) {
    element.title = text
    if (element.firstElementChild) element.firstElementChild.textContent = text
  } else if (originalTitle) {
    element.dataset.originalTitle = text
  } else if (element.getAttribute('placeholder')) {
    element.setAttribute('placeholder', text)
  } else {
    if (key === 'lang-contact-support' && value && valueLangTranslationKey) {
      element.dataset.value = findText(valueLangTranslationKey)
    }
    showText(element, text)
  }
}

/** Only a few texts hold markup: for all others the browser is spared from parsing. */
function showText(element: HTMLElement, text: string): void {
  if (/[<&]/.test(text)) element.innerHTML = text
  else element.textContent = text
}

let parsed: { text: string | null; values: Map<string, string> } = { text: null, values: new Map() }

function storeTexts(dictionary: Text[]): void {
  saveJSONInLocalStorage(dictionary, 'dictionary')
  parsed = { text: keyValues.getItem('dictionary'), values: byKey(dictionary) }
}

/** The stored dictionary, parsed anew only when another text is stored. */
function storedTexts(): Map<string, string> {
  const text = keyValues.getItem('dictionary')
  if (parsed.text !== text) parsed = { text, values: byKey(getJSONFromLocalStorage<Text[]>('dictionary', [])) }
  return parsed.values
}

const byKey = (dictionary: Text[]) => new Map(dictionary.map(({ key, value }) => [key, value]))

/** The text of a key, else the fallback; "{name}" in it becomes the parameter of that name. */
export const getLocalizedString: (key: TextKey | '', fallback?: string, params?: Record<string, unknown>) => string =
  findText

/** The same for a key that comes from the server or a template, or is put together from data: it may have no text. */
export function findText(key: string, fallback = '', params: Record<string, unknown> = {}): string {
  return Object.entries(params).reduce(
    (text, [name, value]) => text.replaceAll(`{${name}}`, () => String(value)),
    storedTexts().get(key) ?? fallback,
  )
}
