import { addToController } from '../core/registry'
import { fillCompanyByCif, getSelectedCountry, removeCompanyInfo } from './sign_up/company_form'

const members = {
  fillCompanyByCif,
  removeCompanyInfo,
  getSelectedCountry,
}
type Members = typeof members

declare module '../core/registry' {
  interface Controller extends Members {}
}

addToController(members)
