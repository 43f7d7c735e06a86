import './mileage.css'
import { features } from '../core/features'
import { modules } from '../core/registry'
import { addConditions, addHelpers } from '../ui/templates'
import { getAllowanceAmountValue } from './allowances'
import { getCompanyDistanceUnitTag } from './distance_unit'
import { mileageFields, vehicleField } from './form_fields'

addHelpers({ getAllowanceAmountValue, getCompanyDistanceUnitTag, mileageFields, vehicleField })
addConditions({
  canChangeAllowance: () =>
    features.hasFeature(features.FEATURE_ALLOWANCES) && modules.userRepository.currentUserHasAllowanceTariff(),
})
