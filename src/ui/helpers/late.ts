import { addConditions, addHelpers } from '../templates'
import { cardConditions, cardHelpers } from './cards'
import { expenseConditions, expenseHelpers } from './expenses'
import { mileageConditions, mileageHelpers } from './mileage'
import { notificationConditions, notificationHelpers } from './notifications'

addHelpers({ ...expenseHelpers, ...mileageHelpers, ...cardHelpers, ...notificationHelpers })
addConditions({ ...expenseConditions, ...mileageConditions, ...cardConditions, ...notificationConditions })
