import './helpers'
import './merge.css'
import './payment/payment_field.css'
import { offer, register } from '../core/registry'
import { addEvents, typing } from '../navigation/events'
import { addHelpers } from '../ui/templates'
import { evaluateAmountWarning, evaluateWarnings } from './currency/amount_warning'
import { getRateFromAlternativeSource } from './currency/exchange_rates'
import {
  onConvertedAmountChangeHandler,
  onRateAmountChangeHandler,
  onRateChangeHandler,
  restoreRateFromSource,
} from './currency/ticket_currency'
import * as storedExpenses from './expense_repository'
import { bringToPhone, handleExternalExpense } from './external_expenses'
import {
  comesFromAnRobotExpense,
  comesFromAnZelCardExpense,
  getDefaultExpenseType,
  getExternalSourceExpenseId,
} from './external_source'
import { afterRender as startReceiptForm } from './form/after_render'
import { draftOf } from './form/draft_expense'
import { amountLine, convertedLine, formField, getNumberLabel, getTypeLabel, isTypeFixed } from './form/fields_of_form'
import { beginForm } from './form/form_data'
import { explainMissing } from './form/missing_expense'
import { drawn } from './form/redraw'
import { isValidExpenseByReportLimits } from './form/report_limits'
import { configureSaveButtons } from './form/save_buttons'
import { saveForm } from './form/save_form'
import { startForm } from './form/start_form'
import { getExpenseTemplateData } from './form/template_data'
import { openFields } from './form_inputs'
import { drawWhenNear, inTwoParts } from './lists/growing_days'
import { listContext } from './lists/month_list'
import { daysOf } from './lists/months'
import { drawSideMenu } from './lists/side_menu'
import * as totals from './lists/totals'
import { getExpensesWithReport } from './lists/with_report'
import { paymentField, setExpenseTemplateDataPaymentMethod } from './payment/payment_field'
import * as paymentMethodRules from './payment/payment_method_rules'
import * as paymentMethods from './payment/payment_methods'
import * as reconciliationStatus from './payment/reconciliation_status'
import { canEditExpense } from './rights'
import * as sameDay from './same_day'
import { asChanged } from './sending/own_changes'
import { saveExpense } from './sending/save_expense'
import { uploadExpensesOfReport } from './sending/upload_expenses'

export const expenseController = {
  canEditExpense,
  saveExpense,
  uploadExpensesOfReport,
  getExpenseTemplateData,
  beginForm,
  formField,
  drawn,
  explainMissing,
  startForm,
  startReceiptForm,
  setExpenseTemplateDataPaymentMethod,
  draftOf,
  saveForm,
  openFields,
  listContext,
  inTwoParts,
  drawWhenNear,
  daysOf,
  handleExternalExpense,
  bringToPhone,
  configureSaveButtons,
  comesFromAnZelCardExpense,
  comesFromAnRobotExpense,
  getExternalSourceExpenseId,
  getDefaultExpenseType,
  isValidExpenseByReportLimits,
  evaluateWarnings,
  evaluateAmountWarning,
  drawSideMenu,
  ...sameDay,
}

export const expenseRepository = {
  ...offer(
    storedExpenses,
    'deletePictures',
    'getExpenseByIds',
    'getExpenseFromApi',
    'getExpensesByReportId',
    'getExpensesFromFile',
    'saveNewExpenses',
  ),
  ...offer(
    totals,
    'getExpensesTotalAmount',
    'getTotalPayableAmount',
    'getTotalsByDayAndCategory',
    'groupByDayAndCategory',
    'isPayableExpense',
  ),
  getExpensesWithReport,
  asChanged,
}

export const conciliationRepository = offer(
  reconciliationStatus,
  'hasExternallyConciliatedStatus',
  'isConciliable',
  'isInternallyConciliated',
)

export const paymentMethodController = {
  ...offer(paymentMethods, 'getAllPaymentMethods', 'getPaymentMethodById', 'hasExternalConciliation'),
  ...offer(
    paymentMethodRules,
    'getDefaultPaymentMethod',
    'getPaymentMethodByName',
    'getPaymentMethodsByEntity',
    'isPaymentMethodAvailableById',
  ),
}

export const rates = { getRateFromAlternativeSource, restoreRateFromSource }

register('conciliationRepository', conciliationRepository)
register('expenseController', expenseController)
register('expenseRepository', expenseRepository)
register('paymentMethodController', paymentMethodController)
register('rates', rates)

addHelpers({ paymentField, formField, amountLine, convertedLine, isTypeFixed, getNumberLabel, getTypeLabel })

// Here, and not late: a field that is left must count before the tap that left it saves the form.
addEvents([
  ['.js-process-warnings', `${typing} blur`, evaluateAmountWarning],
  ['input[name="rate_amount"]', 'change', onRateAmountChangeHandler],
  ['input[name="rate"]', 'change', (input) => onRateChangeHandler(input as HTMLInputElement)],
  ['input[data-line="second"]', 'change', (input) => onConvertedAmountChangeHandler(input as HTMLInputElement)],
])

export { downloadExpenses } from './sending/download_expenses'
export { uploadWaitingExpenses } from './sending/upload_expenses'
