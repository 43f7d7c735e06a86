import { expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { addEvents, initialize, uncancelledTap } from '../../navigation/events'
import { loginFormEvents } from './login_form'

test('Enter twice within a second logs in once', async () => {
  const login = vi.fn()
  addEvents([...loginFormEvents, ['.js-on-login-pressed', uncancelledTap, () => login()]])
  initialize()
  document.body.innerHTML =
    '<form id="login_form"><input id="mail" /><button class="js-on-login-pressed">Log in</button></form>'
  document.getElementById('mail')?.focus()
  await userEvent.keyboard('{Enter}{Enter}')
  expect(login).toHaveBeenCalledOnce()
})
