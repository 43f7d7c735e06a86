import { addBlockHelpers, addConditions, addHelpers } from '../templates'
import { amountHelpers } from './amounts'
import { cardConditions, cardHelpers } from './cards'
import { contextConditions, contextHelpers } from './context'
import { dateHelpers } from './dates'
import { expenseConditions, expenseHelpers } from './expenses'
import { jsonHelpers } from './json'
import { listBlocks, listHelpers } from './lists'
import { localizedHelpers } from './localized'
import { logicBlocks, logicConditions } from './logic'
import { mileageConditions, mileageHelpers } from './mileage'
import { notificationConditions, notificationHelpers } from './notifications'
import { textHelpers } from './texts'

/** The helpers of every template that need only their arguments, the app's texts and its configuration. */
export function registerHelpers(): void {
  addHelpers({
    ...textHelpers,
    ...listHelpers,
    ...jsonHelpers,
    ...dateHelpers,
    ...amountHelpers,
    ...localizedHelpers,
    ...contextHelpers,
    ...expenseHelpers,
    ...mileageHelpers,
    ...cardHelpers,
    ...notificationHelpers,
  })
  addConditions({
    ...logicConditions,
    ...contextConditions,
    ...expenseConditions,
    ...mileageConditions,
    ...cardConditions,
    ...notificationConditions,
  })
  addBlockHelpers({ ...logicBlocks, ...listBlocks })
}
