import { evaluateAmountWarning, evaluateWarnings } from './amount_warning'
import { downloadExpenses } from './download_expenses'
import { handleExternalExpense, loadExistingExpenseFromCategoryScreen } from './external_expenses'
import { changeCategory } from './form/redraw'
import { configureSaveButtons, handleExpenseDestroyPermissions } from './form/save_buttons'
import { mergeExpenses } from './merge_expenses'
import { completeList, inTwoParts, listContext } from './month_list'
import { evaluateReportTypeWarning, isValidExpenseByReportLimits } from './report_limits'
import { canEditExpense } from './rights'
import * as sameDay from './same_day'
import { saveExpense } from './save_expense'

export const expenseController = {
  downloadExpenses,
  canEditExpense,
  saveExpense,
  listContext,
  inTwoParts,
  completeList,
  changeCategory,
  handleExternalExpense,
  loadExistingExpenseFromCategoryScreen,
  mergeExpenses,
  configureSaveButtons,
  handleExpenseDestroyPermissions,
  isValidExpenseByReportLimits,
  evaluateReportTypeWarning,
  evaluateWarnings,
  evaluateAmountWarning,
  ...sameDay,
}
