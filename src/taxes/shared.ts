import './taxes.css'
import { offer, register } from '../core/registry'
import { addEvents } from '../navigation/events'
import { addHelpers } from '../ui/templates'
import { getCountryCode, taxesOfForm } from './form_taxes'
import { getCifTranslationsLabelByCompanyCountryOrEnvironment } from './tax_id_labels'
import * as lines from './tax_lines'
import * as models from './tax_models'
import { findTaxProblem } from './tax_problem'
import { calculateTaxBase, emptyZero, keepTaxBase } from './taxes_section'

const cifUtils = { getCountryCode }
const localization = { getCifTranslationsLabelByCompanyCountryOrEnvironment }
const taxes = {
  ...offer(lines, 'adaptTaxesFromOcrToAppFormat', 'areBasesKnown'),
  ...offer(models, 'getTaxModelByOcrTaxes', 'getUserTaxModel', 'isOtherCountry'),
  findTaxProblem,
  taxesOfForm,
}

declare module '../core/registry' {
  interface Modules {
    cifUtils: typeof cifUtils
    localization: typeof localization
    taxes: typeof taxes
  }
}

register('cifUtils', cifUtils)
register('localization', localization)
register('taxes', taxes)
addHelpers({
  getCifLabelByCompanyCountryOrEnvironment: () => getCifTranslationsLabelByCompanyCountryOrEnvironment().cifNifLabel,
  getCurrentExpenseTaxModel: (id: unknown) => models.getTaxModelName(models.findTaxModelById(id)),
})

const base = '[data-form="ticket_data"] [data-tax-b]'
// Here, and not late: a field that is left must count before the tap that left it saves the form.
addEvents([
  ['.calculate-tax-base', 'blur', calculateTaxBase],
  [base, 'focus', emptyZero],
  [base, 'blur', keepTaxBase],
])
