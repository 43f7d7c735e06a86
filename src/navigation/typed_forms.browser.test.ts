import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { openAppAs } from '../../test/whole_app'
import { globalConfig } from '../core/config/global'
import { controller } from '../core/registry'
import { currentPage } from '../ui/page'
import { app_history } from './history'
import { feedbackModal, isFeedbackShowing } from './modals'

beforeAll(() => openAppAs('lucia@brisaluz.example'))
beforeEach(() => feedbackModal('hide'))

test.each([
  ['a new expense', () => controller.newTicket(undefined, 3), 'name'],
  ['a new allowance', () => controller.newTicket(undefined, 901), 'comments'],
  ['a stored expense', () => controller.detail(undefined, 'e3'), 'amount'],
  ['mileage', () => controller.kilometres(), 'comments'],
  ['the profile', () => controller.profile(), 'name'],
])('who goes back from %s is asked only when something would be lost', async (_what, open, name) => {
  const isAsked = async () => {
    await vi.waitUntil(() => !globalConfig.ux.animating)
    const isLeaving = app_history.goBack()
    expect(isFeedbackShowing()).toBe(!isLeaving)
    return !isLeaving
  }
  await controller.home()
  await open()
  const field = currentPage().querySelector<HTMLInputElement>(`[name="${name}"]`)!
  const before = field.value
  await userEvent.fill(field, '12')
  expect(await isAsked()).toBe(true)
  await feedbackModal('hide')
  await userEvent.fill(field, before)
  expect(await isAsked()).toBe(false)
  await expect.poll(() => globalConfig.templates.current).toBe('home')
})
