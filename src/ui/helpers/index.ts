import { addHelpers } from '../templates'
import { amountHelpers } from './amounts'
import { contextHelpers } from './context'
import { dateHelpers } from './dates'
import { jsonHelpers } from './json'
import { listHelpers } from './lists'
import { localizedHelpers } from './localized'
import { logicHelpers } from './logic'
import { textHelpers } from './texts'

/** The helpers of every template that need only their arguments, the app's texts and its configuration. */
export function registerHelpers(): void {
  addHelpers({
    ...logicHelpers,
    ...textHelpers,
    ...listHelpers,
    ...jsonHelpers,
    ...dateHelpers,
    ...amountHelpers,
    ...localizedHelpers,
    ...contextHelpers,
  })
}
