import { addToController, register } from '../core/registry'
import { fillCompanyByCif, getSelectedCountry, removeCompanyInfo } from './company_form'
import { getCifTranslationsLabelByCompanyCountryOrEnvironment } from './tax_id_labels'

const localization = { getCifTranslationsLabelByCompanyCountryOrEnvironment }
const members = {
  fillCompanyByCif,
  removeCompanyInfo,
  getSelectedCountry,
}
type Members = typeof members

declare module '../core/registry' {
  interface Modules {
    localization: typeof localization
  }
  interface Controller extends Members {}
}

register('localization', localization)
addToController(members)
