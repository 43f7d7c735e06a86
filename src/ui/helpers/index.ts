import { addConditions, addHelpers } from '../templates'
import { contextConditions, contextHelpers } from './context'
import { dateHelpers } from './dates'
import { localizedHelpers } from './localized'
import { logicConditions } from './logic'

/** The helpers that the first screens need. Like `late`, which holds the others, they ask no feature. */
export function registerHelpers(): void {
  addHelpers({ ...dateHelpers, ...localizedHelpers, ...contextHelpers })
  addConditions({ ...logicConditions, ...contextConditions })
}
