import './close_businesses.css'
import './taxes.css'
import { globalConfig } from '../core/config/global'
import { register } from '../core/registry'
import { addHelpers } from '../ui/templates'
import { taxesOfForm } from './form_taxes'
import { getCountryCode } from './tax_ids'
import { findTaxModelById, getTaxModelName, getUserTaxModel } from './tax_models'

const cifUtils = { getCountryCode }
const taxes = { getUserTaxModel, taxesOfForm }

declare module '../core/registry' {
  interface Modules {
    cifUtils: typeof cifUtils
    taxes: typeof taxes
  }
}

register('cifUtils', cifUtils)
register('taxes', taxes)
addHelpers({
  getCurrentExpenseTaxModel: (id: unknown) => getTaxModelName(findTaxModelById(id)),
  getSearchForCategoryLangKey: (id: number) => globalConfig.businesses.search_for_close_businesses_lang_keys[id],
})
