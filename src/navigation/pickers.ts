export interface DatePickerOptions {
  maxMin?: boolean
  emptyOnLoad?: boolean
  shouldBeMandatoryIfEmpty?: boolean
  hasTime?: boolean
  expenseTypeId?: number
}

export function initDatePicker(_selector: string, _initialDate?: string, _options?: DatePickerOptions): Promise<void> {
  throw new Error('unbuilt')
}
export function initTimePicker(
  _selector: string,
  _initialTime?: string | null,
  _options?: DatePickerOptions,
): Promise<void> {
  throw new Error('unbuilt')
}
export function allowFutureDates(_expenseTypeId: number): boolean {
  throw new Error('unbuilt')
}
