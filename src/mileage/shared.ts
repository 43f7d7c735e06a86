import './mileage.css'
import { addHelpers } from '../ui/templates'
import { getCompanyDistanceUnitTag } from './distance_unit'
import { mileageFields, vehicleField } from './form_fields'

addHelpers({ getCompanyDistanceUnitTag, mileageFields, vehicleField })
