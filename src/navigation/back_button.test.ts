import { beforeEach, expect, test, vi } from 'vitest'
import { globalConfig } from '../core/config/global'
import { AndroidBackButtonController } from './back_button'
import { app_history } from './history'
import * as modals from './modals'
import * as panels from './panels'
import { addScreens } from './screens'
import * as sideMenu from './side_menu'

vi.mock('./modals')
vi.mock('./panels')
vi.mock('./side_menu', () => ({ isSideMenuOpen: vi.fn(), sideMenu: vi.fn() }))
vi.mock('./history')

const camera = vi.fn(() => true)
addScreens({ home: { asksBeforeExit: true }, camera: { onHardwareBack: camera }, detail: {} })

const layers = {
  menu: () => vi.mocked(sideMenu.isSideMenuOpen).mockReturnValue(true),
  blocking: () => vi.mocked(modals.isAnswerAwaited).mockReturnValue(true),
  sheet: () => vi.mocked(panels.isPageInPageShowing).mockReturnValue(true),
  dialog: () => vi.mocked(modals.isFeedbackShowing).mockReturnValue(true),
  'a change of screen': () => {
    globalConfig.ux.animating = true
  },
}
const answers = () => ({
  'closes the menu': vi.mocked(sideMenu.sideMenu).mock.calls.length,
  'closes the sheet': vi.mocked(panels.pageInPage).mock.calls.length,
  'closes the dialog': vi.mocked(modals.feedbackModal).mock.calls.filter(([action]) => action === 'hide').length,
  'asks before leaving': vi.mocked(modals.feedbackModal).mock.calls.filter(([action]) => action === 'show').length,
  'leaves the camera': camera.mock.calls.length,
  'goes back': vi.mocked(app_history.goBack).mock.calls.length,
})

beforeEach(() => {
  vi.resetAllMocks()
  camera.mockReturnValue(true)
  vi.mocked(sideMenu.sideMenu).mockResolvedValue()
  globalConfig.ux.animating = false
})

test.each<[string, (keyof typeof layers)[], string]>([
  ['detail', ['menu', 'blocking'], 'closes the menu'],
  ['detail', ['blocking', 'sheet'], 'does nothing'],
  ['detail', ['sheet', 'dialog'], 'closes the sheet'],
  ['home', ['dialog'], 'closes the dialog'],
  ['home', [], 'asks before leaving'],
  ['camera', ['a change of screen'], 'leaves the camera'],
  ['detail', [], 'goes back'],
  ['detail', ['a change of screen'], 'does nothing'],
])('on %s with %j it %s', (screen, open, answer) => {
  globalConfig.templates.current = screen
  for (const layer of open) layers[layer]()
  new AndroidBackButtonController().backButtonTapped()
  const given = Object.entries(answers()).filter(([, times]) => times > 0)
  expect(given).toEqual(answer === 'does nothing' ? [] : [[answer, 1]])
})

test('presses count only when a second lies between them', () => {
  globalConfig.templates.current = 'detail'
  const button = new AndroidBackButtonController()
  for (const timeStamp of [2000, 2800, 3600, 4600, 5601]) {
    button.tapEventHandler({ timeStamp, preventDefault: () => undefined } as Event)
  }
  expect(app_history.goBack).toHaveBeenCalledTimes(2)
})
