import type { HelperDelegate } from 'handlebars/runtime'
import { when } from '../ui/helpers/blocks'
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
export const expenseHelpers: Record<string, HelperDelegate> = {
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
  existsTicketParam: when(existsTicketParam),
  // More arguments than the library's types know.
  getExpenseRouteFromExpenseList: getExpenseRouteFromExpenseList as HelperDelegate,
  canEditExpense,
  canDeleteExpense: canDeleteExpense as HelperDelegate,
  showNoPhotoIcon: when(lacksPhoto),
  isExpenseNotHomologated: when(isNotHomologated),
  expenseDays,
}
