import { beforeEach, expect, test, vi } from 'vitest'
import { withExpense } from '../core/expense_at_hand'
import { addToController } from '../core/registry'
import { settingsRepository } from '../core/settings'
import { AppHistory } from './history'
import { asksWith } from './modals'

vi.mock('./modals')
vi.mock('./typed_forms')
vi.mock('../ui/page')

const opened = vi.fn()
const open =
  (name: string) =>
  (...args: unknown[]) =>
    opened(name, ...args)
const names = ['home', 'reports', 'detail', 'camera', 'card', 'handleNewNotification']
addToController(Object.fromEntries(names.map((name) => [name, open(name)])))

let history: AppHistory

beforeEach(() => {
  vi.clearAllMocks()
  vi.spyOn(settingsRepository, 'getSettings').mockReturnValue(-1)
  history = new AppHistory()
  history.resetHistory('home', ['slideV:up', ['filter']], true)
})

const visited = () => history.history.map(({ name }) => name)

test('going back turns the animation round and brings the first arguments back', () => {
  history.addTemplateToHistory('detail', ['slide:left', 'id', 3], true)
  history.goBack()
  expect(opened).toHaveBeenCalledExactlyOnceWith('home', 'slide:right', ['filter'])
})

test('nothing lies below the first screen', () => {
  history.goBack()
  expect(opened).not.toHaveBeenCalled()
  expect(history.current_position).toBe(0)
})

test('a screen left without an animation opens the one below without one, its arguments in their places', () => {
  history.addTemplateToHistory('card', ['slide:right', 'card id'], true)
  history.addTemplateToHistory('activation', ['slide:up', 'card id'], false)
  history.goBack()
  expect(opened).toHaveBeenCalledWith('card', undefined, 'card id')
})

test('a screen reached again ends the history there, and is opened again as it was shown last', () => {
  history.addTemplateToHistory('reports', ['slide:right', 'first'], true)
  history.addTemplateToHistory('detail', ['slide:right', 'A', 1], true)
  history.addTemplateToHistory('camera', ['slide:up'], true)

  history.addTemplateToHistory('detail', ['slide:up', 'B'], true)
  expect(visited()).toEqual(['home', 'reports', 'detail'])
  history.reloadCurrentTemplate()
  expect(opened).toHaveBeenLastCalledWith('detail', undefined, 'B')

  // Back from a form, which adds the month that it was opened from.
  history.addTemplateToHistory('reports', ['slide:left', 'first', '3'], true)
  history.reloadCurrentTemplate('slide:up')
  expect(opened).toHaveBeenLastCalledWith('reports', 'slide:up', 'first')
})

test('who goes back stays where they are until the screen below stands', () => {
  history.addTemplateToHistory('detail', ['slide:right', 'A'], true)
  history.addTemplateToHistory('camera', ['slide:up'], true)
  history.goBack()
  expect(history.findCurrentTemplateName()).toBe('camera')
  history.addTemplateToHistory('detail', ['slide:down', 'A'], true)
  expect(visited()).toEqual(['home', 'detail'])
  expect(history.current_position).toBe(1)
})

test('another expense lies over the one that is being entered, and leads back to it', () => {
  const [begun, seen] = [{}, { id: 'A' }]
  history.addTemplateToHistory('camera', ['slide:up'], true, begun)
  history.addTemplateToHistory('detail', ['slide:up', 'A'], true, seen)
  history.addTemplateToHistory('camera', ['slide:up'], true, seen)
  expect(visited()).toEqual(['home', 'camera', 'detail', 'camera'])
  expect(history.findExpense('A')).toBe(seen)

  withExpense(begun, () => history.removeStepsOf(begun))
  expect(visited()).toEqual(['home', 'detail', 'camera'])
  withExpense(seen, () => expect(history.goOnWithInterrupted()).toBe(false))
  withExpense(begun, () => expect(history.goOnWithInterrupted()).toBe(true))
  expect(opened).toHaveBeenLastCalledWith('camera', 'slide:left')
})

test.each([
  ['home', ['home', 'reports', 'detail'], {}, ['home', 'camera']],
  ['home, also where a message has led to it', ['reports', 'detail'], {}, ['reports', 'detail', 'home', 'camera']],
  ['the entry that it has interrupted', ['home', 'detail'], { expense: {} }, ['home', 'detail', 'camera']],
])('back from a payment without its photo lies %s', (_where, before, shown, expected) => {
  history.history = before.map((name) => ({ name, params: [], ...(name === 'detail' && shown) }))
  history.addTemplateToHistory('camera', ['slideV:up'], true, { id: 'A', lacks: 'picture' })
  expect(visited()).toEqual(expected)
})

test('a form can ask before it is left', async () => {
  vi.spyOn(settingsRepository, 'getSettings').mockReturnValue(['detail'])
  history.addTemplateToHistory('detail', ['slide:right', 'A'], true)
  vi.mocked(asksWith).mockResolvedValueOnce(false).mockResolvedValueOnce(true)
  expect(history.goBack()).toBe(false)
  await vi.waitFor(() => expect(asksWith).toHaveResolvedTimes(1))
  expect(opened).not.toHaveBeenCalled()
  history.goBack()
  await vi.waitFor(() => expect(opened).toHaveBeenCalled())
  expect(opened).toHaveBeenCalledWith('home', 'slide:left', ['filter'])
})

test('a parked push message runs once, when its type is asked for', () => {
  history.savePendingNotificationAction('handleNewNotification', ['message', 'background'], 1)
  expect(history.executePendingNotificationAction(6)).toBe(false)
  expect(history.executePendingNotificationAction([1, 6])).toBeTruthy()
  expect(opened).toHaveBeenCalledExactlyOnceWith('handleNewNotification', 'message', 'background')
  expect(history.executePendingNotificationAction()).toBe(false)
})
