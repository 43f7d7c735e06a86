/*
 * Gives a report as a PDF and as a short summary. Both handlers fetch it through `visible`, which
 * refuses whoever may not see it, and both sum with `total`, so the paper and the summary agree.
 */
import { sumBy } from 'lodash-es'
import type { Expense } from '../../src/core/records/expense.ts'
import type { Report } from '../../src/core/records/report.ts'
import { ok } from '../answers.ts'
import type { Requests } from '../call.ts'
import { pdf } from '../pdf.ts'
import { money } from '../sample/spending.ts'
import { expensesOf, visible } from './reports.ts'

/** A report on paper, and its sum. */
export const reportPapers: Requests = {
  'POST /api/reports/pdf/:id': (call) => {
    const report = visible(call)
    return new Response(pdf(printed(report, expensesOf(call, report))), {
      headers: { 'content-type': 'application/pdf' },
    })
  },

  /** With the limits that count for the report: its own once it is approved. */
  'GET /api/reports/:id/summary': (call) => {
    const report = visible(call)
    // A report without limits of its own answers with an empty list of categories.
    const tariff = report.tariff ?? { categories: [] }
    return ok({ _id: report._id, amount: total(expensesOf(call, report)), tariff })
  },
}

/**
 * Expenses with status 3 don't count in the sum, though `printed` still gives them a line.
 */
const total = (expenses: Expense[]) =>
  money(
    sumBy(
      expenses.filter((one) => one.status_id !== 3),
      'amount',
    ),
  )

function printed({ name, date_from, date_to }: Report, expenses: Expense[]): string[] {
  const lines = expenses.map(({ date, name: place, amount }) => `${date?.slice(0, 10)}  ${place ?? ''}  ${amount}`)
  const period = `${date_from?.slice(0, 10)} - ${date_to?.slice(0, 10)}`
  return [name, period, '', ...lines, '', `Total  ${total(expenses)}`]
}
