import { addToController, register } from '../core/registry'
import { fillCompanyByCif, getSelectedCountry, removeCompanyInfo } from './sign_up/company_form'
import { getCifTranslationsLabelByCompanyCountryOrEnvironment } from './user/tax_id_labels'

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
