import { vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import type { Fault } from '../sandbox/faults'
import { controller } from '../src/core/registry'
import { keyValues } from '../src/core/storage'
import { isFeedbackShowing } from '../src/navigation/modals'
import { currentPage } from '../src/ui/page'
import { drawPage } from './page'

const timeout = 60_000

const shows = (selector: string): Promise<HTMLElement> =>
  vi.waitUntil(() => currentPage().querySelector<HTMLElement>(selector), { timeout })

const deleted = (request: IDBOpenDBRequest) =>
  new Promise((resolve, reject) => {
    request.onsuccess = resolve
    request.onerror = reject
  })

/** What is to go wrong with the next requests of this session; tests in other pages use the same sandbox. */
export async function failNext(...faults: Fault[]): Promise<void> {
  const headers = { 'Content-Type': 'application/json', Authorization: `Bearer ${keyValues.getItem('token')}` }
  const body = JSON.stringify(faults.map((fault) => ({ times: 1, ...fault })))
  await fetch('/sandbox/faults', { method: 'POST', headers, body })
}

/** The whole app in the tests' page, beside the sandbox, as somebody of the sample finds it after the login. */
export async function openAppAs(username: string): Promise<void> {
  if (document.querySelector('.app')) await controller.logout()
  else {
    // The test before in the same browser may have left its session.
    for (const { name } of await indexedDB.databases()) await deleted(indexedDB.deleteDatabase(name!))
    drawPage()
    await import('../src/app')
  }
  await userEvent.fill(await shows('#username'), username)
  const next = await shows('.js-on-login-pressed')
  next.click()
  await shows('.password-div:not(.visibility-h)')
  await userEvent.fill(await shows('#password'), 'Zelvanto-1')
  next.click()
  await shows('#list_of_tickets')
  if (keyValues.getItem('show_update_msg') === 'false') return
  const welcome = await vi.waitUntil(() => document.querySelector<HTMLElement>('.js-close-welcome-msg'), { timeout })
  welcome.click()
  await vi.waitUntil(() => !isFeedbackShowing(), { timeout })
}
