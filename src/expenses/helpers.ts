import type { Helpers } from '../ui/templates'
import { getTicketAmount, getTicketAmountSmall } from './amounts'
import { existsTicketParam, getTicketParam } from './form_values'
import {
  getIconFrameByEntity,
  getNewTypeText,
  getNoItemsLabel,
  getNoItemsPicture,
  isNotHomologated,
  lacksPhoto,
} from './labels'
import { canDeleteExpense, canEditExpense, getExpenseRouteFromExpenseList } from './rights'
import { expenseDays } from './rows'
import { getStatusBgColor, getStatusBorderColor, getStatusText } from './statuses'

/** How templates show expenses. */
export const expenseHelpers: Helpers = {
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
}

export const expenseConditions: Helpers = {
  existsTicketParam,
  showNoPhotoIcon: lacksPhoto,
  isExpenseNotHomologated: isNotHomologated,
}
