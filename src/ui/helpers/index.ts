import { addBlockHelpers, addConditions, addHelpers } from '../templates'
import { amountHelpers } from './amounts'
import { contextConditions, contextHelpers } from './context'
import { dateHelpers } from './dates'
import { jsonHelpers } from './json'
import { listBlocks, listHelpers } from './lists'
import { localizedHelpers } from './localized'
import { logicBlocks, logicConditions } from './logic'
import { textHelpers } from './texts'

/** The helpers of every template that need only their arguments, the app's texts and its configuration; more arrive late. */
export function registerHelpers(): void {
  addHelpers({
    ...textHelpers,
    ...listHelpers,
    ...jsonHelpers,
    ...dateHelpers,
    ...amountHelpers,
    ...localizedHelpers,
    ...contextHelpers,
  })
  addConditions({
    ...logicConditions,
    ...contextConditions,
  })
  addBlockHelpers({ ...logicBlocks, ...listBlocks })
}
