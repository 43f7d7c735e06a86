import { addToController, register } from '../core/registry'
import { addHelpers } from '../ui/templates'
import { getCostCenterName, takeOverReportCostCenter } from './cost_center_field'
import { getCostCentersFromFile, overrideExpenseCostCenterWithTheReportOne } from './cost_centers'
import * as countries from './countries'
import { showCountries } from './country_list'
import { isOnlyDepartment, loadDepartmentPartial } from './department_field'
import * as departmentRepository from './departments'
import * as roleRepository from './roles'

const costCenterController = {
  getCostCentersFromFile,
  overrideExpenseCostCenterWithTheReportOne,
  takeOverReportCostCenter,
}
const countryRepository = { ...countries, showCountries }

declare module '../core/registry' {
  interface Modules {
    costCenterController: typeof costCenterController
    countryRepository: typeof countryRepository
    departmentRepository: typeof departmentRepository
    roleRepository: typeof roleRepository
  }
  interface Controller {
    loadDepartmentPartial: typeof loadDepartmentPartial
  }
}

register('costCenterController', costCenterController)
register('countryRepository', countryRepository)
register('departmentRepository', departmentRepository)
register('roleRepository', roleRepository)
addToController({ loadDepartmentPartial })
addHelpers({ getCostCenterName, isOnlyDepartment })
