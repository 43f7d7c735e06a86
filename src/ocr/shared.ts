import './close_businesses.css'
import './taxes.css'
import { globalConfig } from '../core/config/global'
import { late } from '../core/late'
import { register } from '../core/registry'
import { addEvents } from '../navigation/events'
import { addHelpers } from '../ui/templates'
import { isDextanoActive } from './extraction_service'
import { taxesOfForm } from './form_taxes'
import { handleOcrWarnings } from './ocr_warnings'
import { getCountryCode } from './tax_ids'
import { findTaxModelById, getTaxModelName, getUserTaxModel } from './tax_models'
import { calculateTaxBase, emptyZero, keepTaxBase } from './taxes_section'

const cifUtils = { getCountryCode }
const taxes = { getUserTaxModel, taxesOfForm }

const { readReceipt } = late(() => import('./read_receipt'))
const { sendOCRRequest } = late(() => import('./recognition'))
const { saveFix, saveIksToAPI } = late(() => import('./merchant_templates'))
/** What is read lies in the receipt at hand, `ocr` of core/receipt_reading. */
const ocr = { handleOcrWarnings, isDextanoActive, readReceipt, saveFix, saveIksToAPI, sendOCRRequest }

declare module '../core/registry' {
  interface Modules {
    cifUtils: typeof cifUtils
    ocr: typeof ocr
    taxes: typeof taxes
  }
}

register('cifUtils', cifUtils)
register('ocr', ocr)
register('taxes', taxes)
addHelpers({
  getCurrentExpenseTaxModel: (id: unknown) => getTaxModelName(findTaxModelById(id)),
  getSearchForCategoryLangKey: (id: number) => globalConfig.businesses.search_for_close_businesses_lang_keys[id],
})

const base = '[data-form="ticket_data"] [data-tax-b]'
// Here, and not late: a field that is left must count before the tap that left it saves the form.
addEvents([
  ['.calculate-tax-base', 'blur', calculateTaxBase],
  [base, 'focus', emptyZero],
  [base, 'blur', keepTaxBase],
])
