import { addToController, register } from '../core/registry'
import {
  fillCompanyByCif,
  getSelectedCountry,
  removeCompanyInfo,
  selectNewCompanyCountry,
  selectNewDistanceUnit,
} from './company_form'
import { getMqtWidgetLocale } from './device_country'
import { getCifTranslationsLabelByCompanyCountryOrEnvironment } from './tax_id_labels'

const localization = { getCifTranslationsLabelByCompanyCountryOrEnvironment, getMqtWidgetLocale }
const members = {
  fillCompanyByCif,
  removeCompanyInfo,
  getSelectedCountry,
  selectNewCompanyCountry,
  selectNewDistanceUnit,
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
