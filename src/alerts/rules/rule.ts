import { isEmpty, isObject } from 'lodash-es'
import type { Alert, AlertConfig, AlertTypesCompany } from '../../core/records/alert'
import type { Expense, ReadReceipt } from '../../core/records/expense'
import type { Report } from '../../core/records/report'
import { dayjs } from '../../ui/dates'

type Field = Exclude<keyof Expense | keyof Report, 'alerts' | 'custom_fields'>

/** An expense or a report, stored or as its form gives it: there, ids and amounts may be texts. */
export type Checked = { [Name in Field]?: unknown } & Pick<Partial<Expense>, 'alerts' | 'custom_fields'>

/** What the rules look at beside the record. Not every moment supplies all of it. */
export interface RuleContext {
  /** The one that is being saved, as its screen knows it; its stored copy doesn't count against it. */
  elementId?: string | null
  /** All on the phone. */
  expenses?: Expense[]
  /** That of the expense, an empty record for an expense without one; or the one that is being saved. */
  report?: Partial<Report>
  /** All on the phone. */
  reports?: Report[]
  /** The expenses of the report that is being saved. */
  relatedElements?: Expense[]
  /** What was read from the picture. */
  ocr?: ReadReceipt
}

export interface Rule<Parameters = unknown> {
  /** Nothing when the moment doesn't supply what it takes to tell. */
  isBroken(config: AlertConfig & Parameters, element: Checked, context: RuleContext): boolean | undefined
  /** What the company's texts can name, besides the parameters. */
  extraData?(config: AlertConfig & Parameters, element: Checked, context: RuleContext): Record<string, unknown>
  /** Says what is wrong where the company has not written it. */
  describe?(config: AlertConfig & Parameters, element: Checked, context: RuleContext): string
  /** For a rule that leaves several alerts: all of the record's as they are now. */
  changeAlerts?(
    type: AlertTypesCompany,
    config: AlertConfig & Parameters,
    element: Checked,
    context: RuleContext,
  ): Alert[] | undefined
  /** What tells the overrides of its configuration apart. */
  overriddenBy?: 'statuses'
  /** Each expense of a report has the configuration of its own category. */
  isOfEachExpense?: true
  /** It leaves no alerts. */
  onlyWarns?: true
  /** Where the types of expenses that the configuration names matter; everywhere, unless it is said. */
  typesMatter?: 'for alerts' | 'never'
}

/** Forms have texts; what is no number compares with nothing. */
export const numberOf = (value: unknown): number => Number.parseFloat(String(value))

export const isNothing = (value: unknown): boolean =>
  value == null || (typeof value === 'string' ? value.trim() === '' : isObject(value) && isEmpty(value))

/** Missing and impossible dates are none. */
export function dateOf(value: unknown) {
  const date = dayjs((value as string | undefined) || null)
  return date.isValid() ? date : undefined
}

/** Tells the stored copy of the record that is being saved: one made on the phone has no `id`. */
export const isCopyOf =
  (elementId: unknown) =>
  ({ _id, id }: { _id?: unknown; id?: unknown }): boolean =>
    Boolean(elementId) && String(_id ?? id) === String(elementId)

export function storedCopy({ expenses = [], elementId }: RuleContext): Expense | undefined {
  return expenses.find(isCopyOf(elementId))
}

export function otherExpenses({ expenses = [], elementId }: RuleContext): Expense[] {
  const isOwn = isCopyOf(elementId)
  return expenses.filter((expense) => !expense.deleted_at && !isOwn(expense))
}

/** The expenses of the report that is being saved; for an expense those of its report, as they will be with it. */
export function expensesOfReport(element: Checked, context: RuleContext): Checked[] {
  if (context.relatedElements) return context.relatedElements.filter(({ deleted_at }) => !deleted_at)
  if (!element.report_id) return []
  return [...otherExpenses(context).filter(({ report_id }) => report_id === element.report_id), element]
}
