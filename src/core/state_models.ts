/** The state of a form or a list on the screen; inputs write into it by path. */
export class State {
  data: unknown = {}
  setData(_value: unknown, _path?: string): void {
    throw new Error('unbuilt')
  }
  // biome-ignore lint/suspicious/noExplicitAny: a form's value can be anything
  getData(_path?: string): any {
    throw new Error('unbuilt')
  }
  hasData(_path: string): boolean {
    throw new Error('unbuilt')
  }
  resetData(): void {
    throw new Error('unbuilt')
  }
}

export class Expense extends State {}
export class Report extends State {}
export class ReportList extends State {}
export class ExpenseList extends State {}
export class ZelCardMovementsList extends State {}
export class AdvancePaymentsList extends State {}

export const expenseModel = new Expense()
export const reportModel = new Report()
export const reportListModel = new ReportList()
export const expenseListModel = new ExpenseList()
export const zelCardMovementsList = new ZelCardMovementsList()
export const advancePaymentsList = new AdvancePaymentsList()

/** The model that markup names in "data-state". */
export function stateModel(_name: string): State {
  throw new Error('unbuilt')
}
