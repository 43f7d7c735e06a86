/** Leads back to an entry that was wrong, and marks it until it changes. */
export function askAgain(input: HTMLInputElement | null): void {
  if (!input) return
  input.ariaInvalid = 'true'
  input.addEventListener(
    'input',
    () => {
      input.ariaInvalid = null
    },
    { once: true },
  )
  input.focus()
  input.select()
}
