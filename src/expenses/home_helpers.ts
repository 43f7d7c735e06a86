import { addHelpers } from '../ui/templates'
import { getExpenseFilters } from './company_filters'
import { getNoItemsLabel, getNoItemsPicture } from './labels'
import { expenseDays } from './rows'

// All that home is drawn with.
addHelpers({ expenseDays, getExpenseFilters, getNoItemsLabel, getNoItemsPicture })
