import './mileage.css'
import { register } from '../core/registry'
import { addConditions, addHelpers } from '../ui/templates'
import { getAllowanceAmountValue } from './allowances'
import { getCompanyDistanceUnitTag } from './distance_unit'
import { mileageFields, vehicleField } from './form_fields'
import { canChangeAllowance, showTravels } from './rights'
import { travelField } from './travel_field'
import * as travelRepository from './travels'

register('travelRepository', travelRepository)
addHelpers({ getAllowanceAmountValue, getCompanyDistanceUnitTag, mileageFields, travelField, vehicleField })
addConditions({ canChangeAllowance, showTravels })
