import { late } from '../core/late'
import { type EventRow, tap } from './events'

const selectorWithSearch = late(async () => (await import('../ui/selector/selector_with_search')).selectorWithSearch)

/** The searchable selector, wherever it is drawn. */
export const selectorEvents: EventRow[] = [
  ['.js-select-option', tap, selectorWithSearch.selectOptionHandler],
  ['.js-multiple-selection', tap, selectorWithSearch.multipleSelectionHandler],
  ['.js-search-for-options', 'input', selectorWithSearch.searchForOptionsHandler],
]
