import './mileage.css'
import { register } from '../core/registry'
import { addEvents } from '../navigation/events'
import { addConditions, addHelpers } from '../ui/templates'
import { getAllowanceAmountValue } from './allowances'
import { getCompanyDistanceUnitTag } from './distance_unit'
import { mileageFields, vehicleField } from './form_fields'
import { canChangeAllowance, showTravels } from './rights'
import { onRouteEndChange } from './route_on_form'
import { readMileage } from './save_mileage'
import { travelField } from './travel_field'
import { getTravelsFromFile } from './travels'

export const travelRepository = { getTravelsFromFile }
export const mileageForm = { readMileage }

register('travelRepository', travelRepository)
register('mileageForm', mileageForm)
addHelpers({ getAllowanceAmountValue, getCompanyDistanceUnitTag, mileageFields, travelField, vehicleField })
addConditions({ canChangeAllowance, showTravels })
// Here, and not late: a field that is left must count before the tap that left it saves the form.
addEvents([['.js-route-ends input', 'change', onRouteEndChange]])
