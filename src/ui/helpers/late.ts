import customParseFormat from 'dayjs/plugin/customParseFormat'
import relativeTime from 'dayjs/plugin/relativeTime'
import { dayjs } from '../dates'
import { addBlockHelpers, addConditions, addHelpers } from '../templates'
import { amountHelpers } from './amounts'
import { cardConditions, cardHelpers } from './cards'
import { expenseConditions, expenseHelpers } from './expenses'
import { jsonHelpers } from './json'
import { listBlocks, listHelpers } from './lists'
import { textHelpers } from './texts'
import './server_names'

dayjs.extend(customParseFormat)
dayjs.extend(relativeTime)

addHelpers({
  ...textHelpers,
  ...listHelpers,
  ...jsonHelpers,
  ...amountHelpers,
  ...expenseHelpers,
  ...cardHelpers,
})
addConditions({ ...expenseConditions, ...cardConditions })
addBlockHelpers(listBlocks)
