import type { EventRow } from '../../navigation/events'

/** Two Enter keys sooner than this after one another log in once, in ms. */
const keyDebounceTime = 1000
let lastLoginEnter = 0

export const loginFormEvents: EventRow[] = [
  ['#login_form', 'submit', () => false],
  ['#login_form', 'keydown', loginEnterHandler],
]

function loginEnterHandler(_form: HTMLElement, event: Event): void {
  const { key, target } = event as KeyboardEvent
  // On the eye it shows the password; half of one, sent, would cost an attempt.
  if (key !== 'Enter' || (target as Element).matches('.js-password-visibility-toggle')) return
  event.preventDefault()
  if (Date.now() - lastLoginEnter < keyDebounceTime) return
  lastLoginEnter = Date.now()
  for (const button of document.querySelectorAll<HTMLElement>('.js-on-login-pressed')) button.click()
}
