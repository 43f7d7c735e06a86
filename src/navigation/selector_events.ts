import { late } from '../core/late'
import { removeSelectionHandler } from '../ui/selector/selection_actions'
import { type EventRow, tap } from './events'

const selectorWithSearch = late(async () => (await import('../ui/selector/selector_with_search')).selectorWithSearch)

/** The searchable selector, wherever it is drawn, and the remove buttons beside the values chosen in it. */
export const selectorEvents: EventRow[] = [
  ['.js-select-option', tap, selectorWithSearch.selectOptionHandler],
  ['.js-multiple-selection', tap, selectorWithSearch.multipleSelectionHandler],
  ['.js-search-for-options', 'input', selectorWithSearch.searchForOptionsHandler],
  ['.js-remove-selection', tap, removeSelectionHandler],
]
