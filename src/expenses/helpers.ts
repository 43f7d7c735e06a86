import './lists/home_helpers'
import type { Expense } from '../core/records/expense'
import { addConditions, addHelpers, type Helpers } from '../ui/templates'
import { getTicketAmount, getTicketAmountSmall } from './currency/amounts'
import { getTicketParam } from './form_values'
import { getIconFrameByEntity, getNewTypeText, isNotHomologated } from './labels'
import { reconciliationMark, showConciliationStatusIcon } from './lists/marks'
import { canDeleteExpense, canEditExpense, getExpenseRouteFromExpenseList } from './rights'
import { getStatusBgColor, getStatusText, leadsToRefusal } from './statuses'

/** How templates show expenses. */
const helpers: Helpers = {
  getTicketAmount,
  getTicketAmountSmall,
  getStatusText,
  getStatusBgColor,
  getNewTypeText,
  getIconFrameByEntity,
  getTicketParam,
  getExpenseRouteFromExpenseList,
  canEditExpense,
  canDeleteExpense,
  reconciliationMark,
}

const conditions: Helpers = {
  isExpenseNotHomologated: isNotHomologated,
  leadsToRefusal,
  showConciliationStatusIcon: (expense: Expense) => showConciliationStatusIcon(expense),
}

addHelpers(helpers)
addConditions(conditions)
