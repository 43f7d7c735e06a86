import { afterEach, beforeAll, expect, test } from 'vitest'
import { drawPage, loadTemplates } from '../../../test/page'
import { file_manager } from '../../core/files/file_manager'
import { keyValues, saveJSONInLocalStorage } from '../../core/storage'
import { showDialog } from '../../navigation/feedback'
import { feedbackModal } from '../../navigation/modals'
import * as feedbackController from './save_feedback'
import '../../mileage'
import '../../session'

// biome-ignore format: one line a text
const keys = [
  'lang-save-ticket-ok', 'lang-save-bill-ok', 'lang-save-allowance-ok', 'lang-update-ticket-ok', 'lang-update-bill-ok',
  'lang-update-allowance-ok', 'lang-ticket-is-signed', 'lang-bill-is-signed', 'lang-ticket-is-not-signed',
  'lang-bill-is-not-signed', 'lang-ticket-locally-saved', 'lang-bill-locally-saved', 'lang-allowance-locally-saved',
  'lang-allowance-locally-updated', 'lang-perfect', 'lang-save-km-ok', 'lang-save-ticket-error',
]

beforeAll(async () => {
  await loadTemplates()
  await file_manager.initialize()
  drawPage()
  const dictionary = keys.map((key) => ({ key, value: key.replace('lang-', '') }))
  saveJSONInLocalStorage(dictionary, 'dictionary')
})
afterEach(() => keyValues.removeItem('delegatee_data'))

function shown() {
  const toast = document.querySelector('.mensaje .toast')
  return [toast?.querySelector('.feedback-body')?.textContent, toast?.className.match(/bg-c-\d/)?.[0]]
}

const [receipt, invoice] = [0, 1]
const [pending, confirmed] = [0, 1]

test.each<[what: string, args: Parameters<typeof feedbackController.saveTicketFeedback>, text: string, color: string]>([
  ['new and signed', ['', receipt, true, pending, confirmed], 'save-ticket-ok ticket-is-signed', 'bg-c-1'],
  ['new, its signature on its way', ['', receipt, true, pending, confirmed, false], 'save-ticket-ok', 'bg-c-1'],
  ['new without picture', ['', invoice, true, pending, pending], 'save-bill-ok bill-is-not-signed', 'bg-c-2'],
  ['new and offline', ['', receipt, false, pending, pending], 'save-ticket-ok ticket-is-not-signed', 'bg-c-2'],
  ['signed now', ['7', invoice, true, pending, confirmed], 'update-bill-ok bill-is-signed', 'bg-c-1'],
  ['signed before', ['7', receipt, true, confirmed, confirmed], 'update-ticket-ok', 'bg-c-1'],
  ['changed offline', ['7', invoice, false, confirmed, pending], 'bill-locally-saved', 'bg-c-2'],
  ['offline again', ['7', invoice, false, pending, pending], 'update-bill-ok bill-is-not-signed', 'bg-c-2'],
])('who acts for somebody else reads what has become of an expense: %s', (_what, args, text, color) => {
  saveJSONInLocalStorage({ id: 2 }, 'delegatee_data')
  void feedbackController.saveTicketFeedback(...args)
  expect(shown()).toEqual([text, color])
})

test.each<[what: string, id: string, isOnServer: boolean, text: string, color: string]>([
  ['new', '', true, 'save-allowance-ok', 'bg-c-1'],
  ['new and offline', '', false, 'allowance-locally-saved', 'bg-c-2'],
  ['changed offline', '7', false, 'allowance-locally-updated', 'bg-c-2'],
])('an allowance has nothing to sign: %s', async (_what, id, isOnServer, text, color) => {
  void feedbackController.saveAllowanceFeedback(id, 201, isOnServer, confirmed, confirmed)
  await expect.poll(shown).toEqual([text, color])
})

test.each<[what: string, tell: () => unknown, text: string]>([
  [
    'a receipt',
    () => feedbackController.saveTicketFeedback('', receipt, true, pending, confirmed),
    'save-ticket-ok ticket-is-signed',
  ],
  ['a drive', () => feedbackController.saveMileageFeedback('', true), 'save-km-ok'],
  ['a failure', () => feedbackController.saveExpenseErrorFeedback(receipt), 'save-ticket-error'],
])(
  'an answer that comes while the user is being asked something leaves the question: %s',
  async (_what, tell, text) => {
    await showDialog('Really?')
    void tell()
    const toast = () => document.querySelector('.notification .feedback-body')?.textContent
    await expect.poll(toast).toBe(text)
    expect(document.querySelector('.mensaje')?.textContent).toContain('Really?')
    await feedbackModal('hide')
  },
)

test('a receipt that has just been signed is a small celebration', () => {
  void feedbackController.saveTicketFeedback('', receipt, true, pending, confirmed)
  const scene = document.querySelector('.mensaje .success-scene')
  expect(scene?.querySelector('.success-text')?.textContent?.split(/\s+/)).toEqual([
    '',
    'perfect',
    'ticket-is-signed',
    '',
  ])
})
