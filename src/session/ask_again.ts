import { isTicked } from '../ui/check_mark'

/** Leads back to an entry that was wrong, marks it until it changes, and says under it what is the matter. */
export function askAgain(input: HTMLInputElement | null, problem = ''): void {
  if (!input) return
  const message = input.closest('.field')?.querySelector('.field-error')
  if (message) message.textContent = problem
  input.ariaInvalid = 'true'
  input.addEventListener(
    'input',
    () => {
      input.ariaInvalid = null
      if (message) message.textContent = ''
    },
    { once: true },
  )
  input.focus()
  input.select()
}

/** The same for all that is empty in a form, from its first field on. */
export function askForMissing(form: HTMLFormElement, problem?: string): void {
  const inputs = [...form.querySelectorAll<HTMLInputElement>('input:not([type="hidden"])')]
  for (const input of inputs.reverse()) if (!input.value.trim()) askAgain(input, problem)
  for (const group of form.querySelectorAll('[role="radiogroup"][aria-required="true"]'))
    if (!isTicked(group)) group.classList.add('error-rectangle')
}
