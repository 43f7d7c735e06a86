import { currentPage } from '../ui/page'

const forms = ['ticket_data', 'advance_payment_line_data']

/** The form on display that has an amount with a currency. */
export function guessTheForm(): HTMLElement | null {
  const found = forms.map((name) => currentPage().querySelector<HTMLElement>(`[data-form="${name}"]`))
  return found.find((form) => form !== null) ?? null
}

export const inputNamed = (form: HTMLElement, name: string) =>
  form.querySelector<HTMLInputElement>(`input[name="${name}"]`)

export const entered = (form: HTMLElement, name: string): string => inputNamed(form, name)?.value ?? ''

export function fill(form: HTMLElement, values: Record<string, unknown>): void {
  for (const [name, value] of Object.entries(values)) {
    const input = inputNamed(form, name)
    if (input) input.value = String(value ?? '')
  }
}
