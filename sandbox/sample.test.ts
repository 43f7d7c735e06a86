/*
 * Builds the sample company as of five dates, mostly near the edge of a month, because its records
 * are dated back from today and a young month could look almost empty.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { sampleCompany } from './sample/index.ts'

afterEach(() => vi.useRealTimers())

test.each(['2027-01-02', '2027-01-08', '2027-01-30', '2027-02-28', '2027-05-01'])(
  'who tries the app on %s finds a month of expenses, some still to be reported, and two of them to merge',
  (day) => {
    // Only Date is replaced, so real timers keep running; afterEach puts the clock back for the
    // next day.
    vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${day}T10:00`) })
    const { expenses, notifications, reports } = sampleCompany({ days: 60 })
    const mine = expenses.filter(({ user_id }) => user_id === 101)
    // "YYYY-MM" sorts as text in the order of time, so the last one is the newest month.
    const newest = mine
      .map(({ date }) => date!.slice(0, 7))
      .sort()
      .at(-1)!
    expect(mine.filter(({ date }) => date!.startsWith(newest)).length).toBeGreaterThan(15)
    expect(mine.filter(({ report_id }) => !report_id).length).toBeGreaterThan(4)
    const { data } = notifications.find(({ notification_type }) => notification_type === 8)!
    expect(mine.find(({ _id }) => _id === data?.expense_to_merge_id)).toMatchObject({ type_id: 0, report_id: null })
    // In Bristol, Inés has somebody's report to approve.
    const sent = reports.filter(({ company_id, status_id }) => company_id === 12 && status_id === 1)
    expect(sent.map(({ user_id }) => user_id)).toContain(118)
  },
)
