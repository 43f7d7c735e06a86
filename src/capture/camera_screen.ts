import './camera.css'
import { logError } from '../core/logging'
import { keyValues } from '../core/storage'
import { feedbackModal } from '../navigation/modals'
import { isTicked, tick } from '../ui/check_mark'
import { currentPage, watchScreen } from '../ui/page'
import { startFlash } from './flash'
import * as my_camera from './my_camera'

export interface CameraData {
  /** Another template with a shutter of its own. */
  template?: string
  /** Tells what to photograph, in place of the help for receipts. */
  explain?: () => unknown
  /** The page with this number is taken again. */
  repeating_image?: boolean
  image_id?: number
  /** The receipt has pages already, which its user comes back to. */
  hasPages?: boolean
  /** Of the company card whose back is photographed. */
  id?: number | string
}

/** The camera takes its time to wake up: it does so while the screen comes in. */
export function load(data: CameraData = {}) {
  const start = my_camera.startPreviewCamera()
  start.catch(() => undefined)
  return { ...data, start }
}

export const template = (data: CameraData): string => data.template ?? 'camera'

export async function afterRender(data: ReturnType<typeof load>): Promise<void> {
  const page = currentPage()
  const isSameScreen = watchScreen()
  try {
    const isNew = await data.start
    if (!isSameScreen()) return
    // The camera's picture lies behind the page.
    page.classList.remove('bg-color-b-0100')
    page.classList.add('bg-transparent')
    if (data.explain) void data.explain()
    else if (isNew && keyValues.getItem(helpEntry) !== 'false') void feedbackModal('show', 'info_camera', 'center')
    const flash = page.querySelector<HTMLElement>('.js-flash-btn')
    if (flash) startFlash(flash).catch((error) => logError(error, 'CAMERA_ERROR'))
  } catch (error) {
    logError(error, 'CAMERA_ERROR')
    if (isSameScreen()) page.querySelector('.camera-problem')?.classList.remove('display-n')
  }
}

/** The screens that the camera stays on for. Behind the preview it goes on, so that the next picture can be taken at once. */
const usesCamera = ['preview', 'camera', 'camera_card_validation']

export function leave(next: string): void {
  if (usesCamera.includes(next)) return
  const { classList } = currentPage()
  classList.remove('bg-transparent')
  classList.add('bg-color-b-0100')
  my_camera.stopPreviewCamera().catch((error) => logError(error, 'CLOSING_CAMERA_ERROR'))
}

/** When the app is in front again: another app may have used the camera meanwhile. */
export async function wakeCamera(): Promise<void> {
  if (currentPage().querySelector('.camera')) await my_camera.startPreviewCamera()
}

const helpEntry = 'show_camera_modal'

export const toggleHelp = (row: HTMLElement): void => tick(row, !isTicked(row))

export async function closeInfoCameraEventHandler(button: HTMLElement): Promise<void> {
  const never = button.closest('.camera-info')?.querySelector('.do-not-show-again')
  if (never && isTicked(never)) keyValues.setItem(helpEntry, 'false')
  await feedbackModal('hide')
}
