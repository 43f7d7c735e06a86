import type { Expense } from '../core/records/expense'
import { addConditions, addHelpers, type Helpers } from '../ui/templates'
import { getTicketAmount, getTicketAmountSmall } from './amounts'
import { getTicketParam } from './form_values'
import { getIconFrameByEntity, getNewTypeText, getNoItemsLabel, getNoItemsPicture, isNotHomologated } from './labels'
import { reconciliationMark, showConciliationStatusIcon } from './marks'
import { canDeleteExpense, canEditExpense, getExpenseRouteFromExpenseList } from './rights'
import { expenseDays } from './rows'
import { getStatusBgColor, getStatusBorderColor, getStatusText } from './statuses'

/** How templates show expenses. */
const helpers: Helpers = {
  getTicketAmount,
  getTicketAmountSmall,
  getStatusText,
  getStatusBgColor,
  getStatusBorderColor,
  getNoItemsLabel,
  getNoItemsPicture,
  getNewTypeText,
  getIconFrameByEntity,
  getTicketParam,
  getExpenseRouteFromExpenseList,
  canEditExpense,
  canDeleteExpense,
  expenseDays,
  reconciliationMark,
}

const conditions: Helpers = {
  isExpenseNotHomologated: isNotHomologated,
  showConciliationStatusIcon: (expense: Expense) => showConciliationStatusIcon(expense),
}

addHelpers(helpers)
addConditions(conditions)
