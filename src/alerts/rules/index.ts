import { amountThreshold, comparedAmount, distanceThreshold, limitOfDayOrReport, reportTotal } from './amounts'
import { changedReading } from './changed_reading'
import { expensesOfCategoryAndDay, oneReportAMonth } from './counts'
import { dateOutsideReport, oldExpense, sameDatesAsOtherReport } from './dates'
import { missingExpense } from './dependencies'
import { fieldOfContext, reportWithoutTravel } from './fields'
import { detachedExpense, incompatibleOnOneDay, merchant } from './kinds'
import { incompleteReport } from './report_status'
import type { Rule } from './rule'
import { expensesOfTravelDay } from './travel_days'
import { unreadableReceipt } from './unreadable_receipt'

/** The kinds of rules that the phone checks, by the server's ids. */
export const rules: Record<number, Rule | undefined> = {
  2: amountThreshold,
  4: incompleteReport,
  5: oldExpense,
  6: expensesOfCategoryAndDay,
  7: oneReportAMonth,
  8: unreadableReceipt,
  9: dateOutsideReport,
  10: expensesOfTravelDay,
  11: reportWithoutTravel,
  12: fieldOfContext,
  13: distanceThreshold,
  17: comparedAmount,
  18: incompatibleOnOneDay,
  19: merchant,
  20: sameDatesAsOtherReport,
  21: limitOfDayOrReport,
  22: reportTotal,
  23: changedReading,
  24: detachedExpense,
  26: missingExpense,
}
