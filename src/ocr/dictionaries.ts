import { activeEnvironment, apiPath } from '../core/config/global'
import { logError } from '../core/logging'
import { dataOf } from '../core/requests/answers'
import { type Answer, apiProvider } from '../core/requests/api_provider'
import { withParams } from '../core/requests/with_params'
import { getJSONFromLocalStorage, saveJSONInLocalStorage } from '../core/storage'
import type { Dictionary } from './engine/vocabulary'
import type { Annotation } from './recognition'

const entry = 'ocr_dictionaries'

const codesOfLanguages: Record<string, string> = { en: 'GB' }
const dictionaryCodeOf = (language: string): string => codesOfLanguages[language] ?? language

/** The code of the words to look for: the language of the page, else that of the text. */
export function getDictionaryCodeToUse({ textAnnotations, fullTextAnnotation }: Annotation): string {
  const ofPage = fullTextAnnotation?.pages[0]?.property?.detectedLanguages?.[0]?.languageCode ?? 'es'
  const language = ofPage || textAnnotations?.[0]?.locale || 'es'
  return dictionaryCodeOf(language.slice(0, 2))
}

const known = () => getJSONFromLocalStorage<Record<string, Dictionary>>(entry, {})

/** Downloaded once until the next synchronization; nothing when it can't be had. */
export async function getDictionaryByCode(code: string): Promise<Dictionary | undefined> {
  const kept = known()[code]
  if (kept) return kept
  try {
    const dictionary = await getOcrDictionary(code)
    if (dictionary) saveJSONInLocalStorage({ ...known(), [code]: dictionary }, entry)
    return dictionary
  } catch (error) {
    logError(error, 'SAVING_OCR_DATA_ERROR')
    return undefined
  }
}

async function getOcrDictionary(language: string): Promise<Dictionary | undefined> {
  const path = withParams(apiPath('ocrDictionaries'), { language: encodeURIComponent(language) })
  const timeout = activeEnvironment().ocr_timeout
  return dataOf(await apiProvider.sendRequest<Answer<Dictionary>>('GET', path, {}, undefined, timeout))
}

export const cleanDictionariesCache = (): void => saveJSONInLocalStorage({}, entry)
