import { addBlockHelpers, addConditions, addHelpers } from '../templates'
import { amountHelpers } from './amounts'
import { cardConditions, cardHelpers } from './cards'
import { expenseConditions, expenseHelpers } from './expenses'
import { jsonHelpers } from './json'
import { listBlocks, listHelpers } from './lists'
import { mileageConditions, mileageHelpers } from './mileage'
import { notificationConditions, notificationHelpers } from './notifications'
import { textHelpers } from './texts'

addHelpers({
  ...textHelpers,
  ...listHelpers,
  ...jsonHelpers,
  ...amountHelpers,
  ...expenseHelpers,
  ...mileageHelpers,
  ...cardHelpers,
  ...notificationHelpers,
})
addConditions({ ...expenseConditions, ...mileageConditions, ...cardConditions, ...notificationConditions })
addBlockHelpers(listBlocks)
