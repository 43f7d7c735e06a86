import { globalConfig } from '../core/config/global'

/** Whether the screen on display is the form of an expense. */
export const isOnExpenseForm = (): boolean =>
  ['detail', 'kilometres', 'allowanceExpenseDetail'].includes(globalConfig.templates.current ?? '')

/** The form on display that has an amount with a currency: an expense, or above the page the line of an advance. */
export const guessTheForm = (): HTMLElement | null =>
  document.querySelector(
    '.data-contenido.current [data-form="ticket_data"], [data-page-in-page] [data-form="advance_payment_line_data"]',
  )

export const inputNamed = (form: HTMLElement, name: string) =>
  form.querySelector<HTMLInputElement>(`input[name="${name}"]`)

export const entered = (form: HTMLElement, name: string): string => inputNamed(form, name)?.value ?? ''

/** Of a locked expense only the report can be changed. Of any other all fields are open. */
export const openFields = (form: HTMLElement): string[] | undefined =>
  form.querySelector('.locked-expense') ? ['report_id'] : undefined

/** Puts a value into a field as if its user had typed it there and gone on. */
export function typeInto(field: HTMLInputElement | HTMLTextAreaElement, value: string): void {
  field.value = value
  for (const type of ['input', 'change']) field.dispatchEvent(new Event(type, { bubbles: true }))
  field.dispatchEvent(new FocusEvent('focusout', { bubbles: true }))
}

export function fill(form: HTMLElement, values: Record<string, unknown>): void {
  for (const [name, value] of Object.entries(values)) {
    const input = inputNamed(form, name)
    if (input) input.value = String(value ?? '')
  }
}
