import './close_businesses.css'
import { globalConfig } from '../core/config/global'
import { late } from '../core/late'
import { register } from '../core/registry'
import { addHelpers } from '../ui/templates'
import { handleOcrWarnings } from './ocr_warnings'

const { readReceipt } = late(() => import('./read_receipt'))
const { sendOCRRequest } = late(() => import('./recognition'))
const { saveFix, saveIksToAPI } = late(() => import('./merchant_templates'))
/** What is read lies in the receipt at hand, `ocr` of core/receipt_reading. */
const ocr = { handleOcrWarnings, readReceipt, saveFix, saveIksToAPI, sendOCRRequest }

declare module '../core/registry' {
  interface Modules {
    ocr: typeof ocr
  }
}

register('ocr', ocr)
addHelpers({
  getSearchForCategoryLangKey: (id: number) => globalConfig.businesses.search_for_close_businesses_lang_keys[id],
})
