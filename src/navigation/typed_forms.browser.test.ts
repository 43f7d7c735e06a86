import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { openAppAs } from '../../test/whole_app'
import { returnToForm } from '../capture/open_form'
import { globalConfig } from '../core/config/global'
import { controller } from '../core/registry'
import { currentPage, loader } from '../ui/page'
import { askBefore } from './feedback'
import { app_history } from './history'
import { feedbackModal, isFeedbackShowing, setFeedbackBlocking } from './modals'
import { leadAway } from './typed_forms'

beforeAll(() => openAppAs('lucia@brisaluz.example'))
beforeEach(() => feedbackModal('hide'))

const isStill = () => vi.waitUntil(() => !globalConfig.ux.animating)
const fieldNamed = (name: string) => currentPage().querySelector<HTMLInputElement>(`[name="${name}"]`)!

test.each([
  ['a new expense', () => controller.newTicket(undefined, 3), 'name'],
  ['a new allowance', () => controller.newTicket(undefined, 901), 'comments'],
  ['a stored expense', () => controller.detail(undefined, 'e3'), 'amount'],
  ['mileage', () => controller.kilometres(), 'comments'],
  ['the profile', () => controller.profile(), 'name'],
])('who goes back from %s is asked only when something would be lost', async (_what, open, name) => {
  const isAsked = async () => {
    await isStill()
    const isLeaving = app_history.goBack()
    expect(isFeedbackShowing()).toBe(!isLeaving)
    return !isLeaving
  }
  await controller.home()
  await open()
  const field = fieldNamed(name)
  const before = field.value
  await userEvent.fill(field, '12')
  // Whatever the loader is there for, it isn't the form.
  loader('show')
  expect(await isAsked()).toBe(true)
  loader('hide')
  await feedbackModal('hide')
  await userEvent.fill(field, before)
  expect(await isAsked()).toBe(false)
  await expect.poll(() => globalConfig.templates.current).toBe('home')
})

test.each([
  ['nothing, and is asked nothing', ''],
  ['something, and is asked as before', 'With the team'],
])('who comes back from the camera without a picture had entered %s', async (_what, entered) => {
  await controller.home()
  await controller.newTicket(undefined, 3)
  await userEvent.fill(fieldNamed('comments'), entered)
  fieldNamed('comments').blur()
  await controller.camera('slideV:up')
  await returnToForm()
  await isStill()
  expect(fieldNamed('comments').value).toBe(entered)
  expect(app_history.goBack()).toBe(entered === '')
})

test('whoever is about to lose something has the same choice when their company asks', async () => {
  const choice = () => [...document.querySelectorAll('.mensaje .button')].map((button) => button.textContent?.trim())
  await controller.home()
  await controller.profile()
  await userEvent.fill(fieldNamed('name'), 'Lucía F.')
  app_history.goBack()
  expect(choice()).toEqual(['Cancelar', 'Salir'])
  await feedbackModal('hide')
  void app_history.showBeCarefullGoingBackModal()
  expect(choice()).toEqual(['Cancelar', 'Salir'])
})

test('one answer counts for a message and for the link that it holds', async () => {
  await controller.home()
  await controller.profile()
  await userEvent.fill(fieldNamed('name'), 'Lucía F.')
  const follow = vi.fn()
  leadAway(async () => {
    await new Promise((resolve) => setTimeout(resolve))
    leadAway(follow)
  })
  document.querySelector<HTMLElement>('.mensaje .js-leave-form')!.click()
  await expect.poll(() => follow.mock.calls.length).toBe(1)
  // It was for that way alone.
  await expect.poll(() => app_history.goBack()).toBe(false)
})

test('one answer counts for no form that is begun on that way', async () => {
  await controller.home()
  await controller.profile()
  await userEvent.fill(fieldNamed('name'), 'Lucía F.')
  const follow = vi.fn()
  leadAway(async () => {
    await controller.newTicket(undefined, 3)
    await userEvent.fill(fieldNamed('comments'), 'With the team')
    leadAway(follow)
  })
  document.querySelector<HTMLElement>('.mensaje .js-leave-form')!.click()
  await expect.poll(() => globalConfig.templates.current).toBe('detail')
  await expect.poll(() => document.querySelector('.mensaje .js-leave-form')?.checkVisibility()).toBe(true)
  expect(follow).not.toHaveBeenCalled()
})

test('nobody is led past a dialog that has to be answered', async () => {
  await controller.home()
  await feedbackModal('show', 'two_buttons_feedback', 'center', { title: 'Update', buttons: [] })
  setFeedbackBlocking(true)
  const open = vi.fn()
  leadAway(open)
  await new Promise((resolve) => setTimeout(resolve, 500))
  expect([isFeedbackShowing(), open.mock.calls.length]).toEqual([true, 0])
  setFeedbackBlocking(false)
  await feedbackModal('hide')
  await expect.poll(() => open.mock.calls.length).toBe(1)
})

const delegation = { delegatee_id: '101', delegator_id: '104', delegation_company: '11' }

test.each([
  ['in the profile', () => currentPage().querySelector<HTMLElement>('[data-ruta="delegatedLogin"]')],
  [
    'in a dialog that has come late',
    async () => {
      const goOn = {
        name: 'Send',
        data_attributes: { ruta: 'sendForColleague', payload: JSON.stringify(delegation) },
      }
      await askBefore('', '', goOn)
      return document.querySelector<HTMLElement>('.mensaje [data-ruta="sendForColleague"]')
    },
  ],
])('nobody begins to act for a colleague, %s, at the cost of what they have typed', async (_where, find) => {
  await controller.home()
  await controller.profile()
  await userEvent.fill(fieldNamed('name'), 'Lucía F.')
  const button = await find()
  await isStill()
  button!.click()
  await expect.poll(() => document.querySelector('.mensaje .js-leave-form')?.checkVisibility()).toBe(true)
  expect(fieldNamed('name').value).toBe('Lucía F.')
})
