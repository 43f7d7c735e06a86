import { addToController, offer, register } from '../core/registry'
import { addHelpers } from '../ui/templates'
import { getCostCenterName, takeOverReportCostCenter } from './cost_center_field'
import { costCenterOf, getCostCentersFromFile } from './cost_centers'
import * as countries from './countries'
import { showCountries } from './country_list'
import { isOnlyDepartment, loadDepartmentPartial } from './department_field'

const costCenterController = { costCenterOf, getCostCentersFromFile, takeOverReportCostCenter }
const countryRepository = {
  ...offer(
    countries,
    'countryHasValidation',
    'existsCountryCode',
    'getCompanyCountry',
    'getCountriesFromApi',
    'getDefaultNewExpenseCountry',
    'getFavouriteCountry',
    'getLocalCountries',
    'getTaxIdentifierByCountryCode',
  ),
  showCountries,
}

declare module '../core/registry' {
  interface Modules {
    costCenterController: typeof costCenterController
    countryRepository: typeof countryRepository
  }
  interface Controller {
    loadDepartmentPartial: typeof loadDepartmentPartial
  }
}

register('costCenterController', costCenterController)
register('countryRepository', countryRepository)
addToController({ loadDepartmentPartial })
addHelpers({ getCostCenterName, isOnlyDepartment })
