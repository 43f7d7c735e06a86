import { evaluateAmountWarning, evaluateWarnings } from './amount_warning'
import { downloadExpenses } from './download_expenses'
import { draftOf } from './draft_expense'
import { handleExternalExpense, loadExistingExpenseFromCategoryScreen } from './external_expenses'
import { formField } from './form/fields_of_form'
import { changeCategory } from './form/redraw'
import { configureSaveButtons, handleExpenseDestroyPermissions } from './form/save_buttons'
import { startForm } from './form/start_form'
import { getExpenseTemplateData } from './form/template_data'
import { mergeExpenses } from './merge_expenses'
import { completeList, inTwoParts, listContext } from './month_list'
import { evaluateReportTypeWarning, isValidExpenseByReportLimits } from './report_limits'
import { canEditExpense } from './rights'
import * as sameDay from './same_day'
import { saveExpense } from './save_expense'
import { saveForm, stayOnForm } from './save_form'

export const expenseController = {
  downloadExpenses,
  canEditExpense,
  saveExpense,
  getExpenseTemplateData,
  formField,
  startForm,
  draftOf,
  saveForm,
  stayOnForm,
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
