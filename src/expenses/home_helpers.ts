import { addHelpers } from '../ui/templates'
import { getNoItemsLabel, getNoItemsPicture } from './labels'
import { expenseDays } from './rows'

// All that home is drawn with.
addHelpers({ expenseDays, getNoItemsLabel, getNoItemsPicture })
