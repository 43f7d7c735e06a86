import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { drawPage, loadTemplates } from '../../test/page'
import { closeTopmostLayer } from '../navigation/layers'
import { isFeedbackBlocking, isFeedbackShowing, setFeedbackBlocking } from '../navigation/modals'
import { showBlockingWarning, showNonBlockingWarning } from './warnings_modal'

beforeAll(loadTemplates)
beforeEach(() => {
  drawPage()
  setFeedbackBlocking(false)
})

const warnings = [
  { text: '<b>Too much</b>', name: 'Bar Pepe' },
  { blocking: true, text: 'Never' },
]
const modal = () => document.querySelector('.mensaje')!
const buttons = () => [...modal().querySelectorAll('button')].map(({ className }) => className.split(' ').at(-1))

test('a blocking warning leaves one way, for the phone too', async () => {
  await showBlockingWarning(warnings)
  expect([...modal().querySelectorAll('li')].map((item) => item.textContent?.trim().replace(/\s+/g, ' '))).toEqual([
    'Bar Pepe <b>Too much</b>',
    'Never',
  ])
  expect(buttons()).toEqual(['btn-msj-cerrar'])
  expect(closeTopmostLayer()).toBe(true)
  expect(isFeedbackShowing()).toBe(true)
})

test('any other names the record to go on with, and the phone goes back', async () => {
  await showNonBlockingWarning(warnings, 'e1', { goOn: 'go-on', back: 'go-back' })
  expect(buttons()).toEqual(['go-back', 'go-on'])
  expect(modal().querySelector<HTMLElement>('.go-on')?.dataset.id).toBe('e1')
  closeTopmostLayer()
  expect(isFeedbackShowing()).toBe(false)
})

test('a modal that cannot be drawn leaves the back button alive', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  const broken = {
    get text(): string {
      throw new Error('No text')
    },
  }
  await showBlockingWarning([broken])
  expect([isFeedbackShowing(), isFeedbackBlocking()]).toEqual([false, false])
})
