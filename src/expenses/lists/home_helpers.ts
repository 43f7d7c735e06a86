import { addHelpers } from '../../ui/templates'
import { getNoItemsLabel, getNoItemsPicture } from '../labels'
import { getExpenseFilters } from './company_filters'
import { expenseDays } from './rows'

// All that home is drawn with.
addHelpers({ expenseDays, getExpenseFilters, getNoItemsLabel, getNoItemsPicture })
