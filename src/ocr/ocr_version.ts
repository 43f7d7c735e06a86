import { isDextanoActive } from '../core/requests/extraction_service'
import { settingsRepository } from '../core/settings'
import { getDictionaryByCode, getDictionaryCodeToUse } from './dictionaries'
import { inCurrency } from './engine/currencies'
import { extractData, type OcrEngineResult } from './engine/engine'
import { findTaxIds } from './engine/identities'
import { type Row, rowsOf } from './engine/rows'
import { vocabulary } from './engine/vocabulary'
import { wordsOfList, wordsOfPage } from './engine/words'
import type { Annotation } from './recognition'

/**
 * Companies choose how their receipts are read. The oldest way knows only its own words and learns nothing from what
 * people correct; the canary asks for the words of the country that it takes the receipt to be from.
 */
const versions = { v2: '2.1.0', v3: '3.1.0', v4: '4.0.0', canary: '5.0.0' }

export function configureOcrVersion(): keyof typeof versions {
  if (isDextanoActive()) return 'v2'
  const wanted = String(settingsRepository.getSettings('ocr_version'))
  if (wanted === 'canary') return 'canary'
  if (wanted === '4') return 'v4'
  return wanted === '3' || wanted === '3.1.0' ? 'v3' : 'v2'
}

interface Extracted {
  result: OcrEngineResult
  /** What the oldest way makes of the same receipt: it fills the gaps. */
  complement: OcrEngineResult
  rows: Row[]
}

export async function extract(annotation: Annotation, currency: string): Promise<Extracted> {
  const engine = configureOcrVersion()
  const code = getDictionaryCodeToUse(annotation)
  const listed = inCurrency(rowsOf(wordsOfList(annotation)), currency)
  const complement = extractData(listed, versions.v2, code)
  if (engine === 'v2') return { result: complement, complement, rows: listed }

  const rows = inCurrency(rowsOf(wordsOfPage(annotation)), currency)
  const locale = (engine === 'canary' && findTaxIds(rows, vocabulary)[0]?.country) || code
  const readWith = async (words: string) =>
    extractData(rows, versions[engine], locale, await getDictionaryByCode(words))
  const first = await readWith(locale)
  if (locale.toLowerCase() === 'es' || isResultAcceptable(first)) return { result: first, complement, rows }
  // Many receipts from elsewhere have Spanish words as well.
  const spanish = await readWith('es')
  const isBetter = getCounterTypesFound(spanish) > getCounterTypesFound(first)
  return { result: isBetter ? spanish : first, complement, rows }
}

const getCounterTypesFound = (result: OcrEngineResult): number =>
  Object.values(result).filter((found) => Array.isArray(found) && found.length > 0).length

const isResultAcceptable = ({ amount, date, cif }: OcrEngineResult): boolean =>
  amount.length > 0 && date.length > 0 && cif.length > 0
