import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { drawPage, loadTemplates } from '../../test/page'
import { startSession } from '../../test/session'
import { controller } from '../core/registry'
import { saveJSONInLocalStorage } from '../core/storage'
import { isFeedbackShowing } from '../navigation/modals'
import { cameraPreview } from '../platform/camera_preview'
import { currentPage, part } from '../ui/page'
import '../masterdata'
import './index'
import { currentPreviews, resetPreviews, saveImagePreview } from './pages'
import { photoFromLibraryEventHandler } from './take_picture'

await loadTemplates()

let wakeUp: (isNew: boolean) => void
beforeEach(() => {
  drawPage()
  startSession()
  resetPreviews()
  saveImagePreview('data:image/gif;base64,R0lGODlhAQABAAAAACw=')
  vi.spyOn(cameraPreview, 'start').mockReturnValue(new Promise((resolve) => (wakeUp = resolve)))
})
afterEach(() => vi.restoreAllMocks())

const isAwake = () => currentPage().classList.contains('bg-transparent')

test('the help of the camera goes with it', async () => {
  void controller.camera()
  await expect.poll(() => currentPage().querySelector('.camera')).not.toBeNull()
  wakeUp(true)
  await expect.poll(isFeedbackShowing).toBe(true)
  expect(isAwake()).toBe(true)
  await controller.preview('slide:right')
  await expect.poll(isFeedbackShowing).toBe(false)
})

test('a camera that wakes up when its user is leaving shows nothing any more', async () => {
  void controller.camera()
  await expect.poll(() => currentPage().querySelector('.camera')).not.toBeNull()
  const next = controller.preview('slide:right')
  await expect.poll(() => document.querySelector('.preview')).not.toBeNull()
  wakeUp(true)
  await next
  expect([isFeedbackShowing(), isAwake()]).toEqual([false, false])
})

/** The user picks a file in the phone's own dialog. */
const choosePhoto = () =>
  vi.spyOn(HTMLInputElement.prototype, 'click').mockImplementation(function (this: HTMLInputElement) {
    const chosen = new DataTransfer()
    chosen.items.add(new File(['any'], 'any.heic', { type: 'image/heic' }))
    this.files = chosen.files
    this.dispatchEvent(new Event('change'))
  })

test("whoever has chosen a picture that the phone can't draw hears that, and can choose another", async () => {
  saveJSONInLocalStorage([{ key: 'lang-picture-unreadable', value: 'Choose another' }], 'dictionary')
  void controller.camera()
  await expect.poll(() => currentPage().querySelector('.camera')).not.toBeNull()
  choosePhoto()
  await photoFromLibraryEventHandler(currentPage())
  expect(part('.mensaje').textContent).toContain('Choose another')
})

test('a picture of the phone that is ready late disturbs nobody who has gone on', async () => {
  void controller.camera()
  await expect.poll(() => currentPage().querySelector('.camera')).not.toBeNull()
  const [taken] = currentPreviews()
  choosePhoto()
  let decode = (_picture: ImageBitmap) => {}
  const decoding = vi.spyOn(window, 'createImageBitmap').mockReturnValue(new Promise((resolve) => (decode = resolve)))
  const choice = photoFromLibraryEventHandler(currentPage())
  await expect.poll(() => decoding.mock.calls.length).toBe(1)
  await controller.preview('slide:right')
  const picture = Object.assign(document.createElement('canvas'), { close() {} })
  decode(picture as unknown as ImageBitmap)
  await choice
  expect(currentPreviews()).toEqual([taken])
})
