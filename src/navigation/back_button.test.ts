/*
 * Checks what a press of the back button leads to, and which presses count. Layers, history and
 * modals are mocked, so a test sets their answers and then looks at which of three outcomes was
 * called.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { globalConfig } from '../core/config/global'
import { AndroidBackButtonController } from './back_button'
import { app_history } from './history'
import { closeTopmostLayer } from './layers'
import { feedbackModal } from './modals'
import { addScreens } from './screens'

vi.mock('./modals')
vi.mock('./layers')
vi.mock('./history')

const camera = vi.fn(() => true)
const code = async () => ({})
addScreens({ home: { code }, camera: { code, onHardwareBack: camera }, detail: { code } })

const answers = () => ({
  'asks before leaving': vi.mocked(feedbackModal).mock.calls.length,
  'leaves the camera': camera.mock.calls.length,
  'goes back': vi.mocked(app_history.goBack).mock.calls.length,
})

beforeEach(() => {
  // Clears the counts and the answers that an earlier test gave, so the camera is told again to
  // report the press as handled.
  vi.resetAllMocks()
  camera.mockReturnValue(true)
  globalConfig.ux.animating = false
})

test.each([
  ['home', 'a layer', 'does nothing more'],
  ['camera', 'a layer', 'does nothing more'],
  ['home', 'nothing', 'asks before leaving'],
  ['camera', 'a change of screen', 'leaves the camera'],
  ['detail', 'nothing', 'goes back'],
  ['detail', 'a change of screen', 'does nothing more'],
])('on %s under %s it %s', (screen, over, answer) => {
  globalConfig.templates.current = screen
  globalConfig.ux.animating = over === 'a change of screen'
  // Only detail has a screen below it; from home the same press asks before leaving.
  vi.mocked(app_history.hasScreenBelow).mockReturnValue(screen === 'detail')
  vi.mocked(closeTopmostLayer).mockReturnValue(over === 'a layer')
  new AndroidBackButtonController().backButtonTapped()
  // Keeps the outcomes that happened, so a second outcome or a repeated call fails the case too.
  const given = Object.entries(answers()).filter(([, times]) => times > 0)
  expect(given).toEqual(answer === 'does nothing more' ? [] : [[answer, 1]])
})

test('a browser that is at its first screen stays there unasked', () => {
  globalConfig.templates.current = 'home'
  globalConfig.web = true
  new AndroidBackButtonController().backButtonTapped()
  // Set back before the expectation, so that a failure doesn't leave the later tests in the
  // browser build.
  globalConfig.web = false
  expect(Object.values(answers())).toEqual([0, 0, 0])
})

test('presses count only when a second lies between them', () => {
  globalConfig.templates.current = 'detail'
  vi.mocked(app_history.hasScreenBelow).mockReturnValue(true)
  const button = new AndroidBackButtonController()
  // The first press counts, since the last one lies infinitely far back. Those at 1000 and 1800
  // come 800 after the press before, though 1800 is 1600 after the one that counted. 2800 comes
  // exactly 1000 later, which isn't enough; 3801 comes 1001 later and counts, which makes two.
  for (const timeStamp of [200, 1000, 1800, 2800, 3801]) {
    button.tapEventHandler({ timeStamp, preventDefault: () => undefined } as Event)
  }
  expect(app_history.goBack).toHaveBeenCalledTimes(2)
})
