import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { keyValues, loadKeyValues, saveJSONInLocalStorage } from '../core/storage'
import { dayjs } from './dates'
import { changeCurrentLanguage, findText, getCurrentLanguage, getLocalizedString, localize } from './localization'
import { getVariableTranslationText } from './server_names'

beforeAll(loadKeyValues)
beforeEach(() => {
  for (const key of keyValues.keys()) keyValues.removeItem(key)
})
afterEach(() => vi.restoreAllMocks())

test.each([
  ['es', null, null],
  ['fr', 'fr', null],
  ['de', 'fr', { language: 'de', companies: [{ language: 'it' }] }],
  ['it', 'fr', { language: '', companies: [{ language: 'it' }] }],
])('the app starts in %s when it was last in %s and the user is %o', async (chosen, last, user) => {
  if (last) keyValues.setItem('current_lang', last)
  if (user) saveJSONInLocalStorage(user, 'current_user')
  await localize()
  expect(getCurrentLanguage()).toBe(chosen)
  expect(document.documentElement.lang).toBe(chosen)
  expect(dayjs.locale()).toBe(chosen)
  const save = { es: 'Guardar', fr: 'Enregistrer', de: 'Speichern', it: 'Salva' }[chosen]
  expect(getLocalizedString('lang-save')).toBe(save)
})

test('somebody whose language the app lacks reads the last texts, or Spanish ones', async () => {
  vi.spyOn(navigator, 'language', 'get').mockReturnValue('sv-SE')
  saveJSONInLocalStorage({ language: 'sv' }, 'current_user')
  await localize()
  expect(getLocalizedString('lang-save')).toBe('Guardar')
  await changeCurrentLanguage('fr')
  await localize()
  expect(getLocalizedString('lang-save')).toBe('Enregistrer')
})

test('a change of language shows on the page and in the next lookup', async () => {
  await localize()
  document.body.innerHTML = `
    <button class="tag-lang lang-save"></button>
    <input class="tag-lang lang-search" placeholder="?">
    <a class="tag-lang lang-back" title="?"><i></i></a>`
  expect(await changeCurrentLanguage('xx')).toBe(false)
  expect(await changeCurrentLanguage('en')).toBe(true)
  expect(document.querySelector('button')?.textContent).toBe('Save')
  expect(document.querySelector('input')?.placeholder).toBe('Search')
  expect(document.querySelector('a')?.title).toBe('Back')
  expect(getLocalizedString('lang-save')).toBe('Save')
})

test('the language chosen last stays, whichever texts arrive last', async () => {
  await localize()
  const { fetch } = window
  vi.spyOn(window, 'fetch').mockImplementation(async (address) => {
    if (String(address).includes('lang_fr')) await new Promise((resolve) => setTimeout(resolve, 300))
    return fetch(address)
  })
  expect(await Promise.all([changeCurrentLanguage('fr'), changeCurrentLanguage('de')])).toEqual([false, true])
  expect(getLocalizedString('lang-save')).toBe('Speichern')
})

test('texts take parameters as they are, and names without a translation stay', () => {
  saveJSONInLocalStorage(
    [
      { key: 'lang-sent', value: 'Sent to {email}, {email}' },
      { key: 'lang-category-otros-transportes', value: 'Other transport' },
    ],
    'dictionary',
  )
  expect(findText('lang-sent', '', { email: '$&@a.es' })).toBe('Sent to $&@a.es, $&@a.es')
  expect(findText('lang-none', 'for {name}', { name: 'Ana' })).toBe('for Ana')
  expect(getVariableTranslationText('Otros transportes', 'lang-category')).toBe('Other transport')
  expect(getVariableTranslationText('Óptica', 'lang-category')).toBe('Óptica')
})
