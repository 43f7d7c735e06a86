import './preview.css'
import './crop/crop.css'
import { logError } from '../core/logging'
import { controller } from '../core/registry'
import { currentPage } from '../ui/page'
import { closeImageLibrary } from './crop/contours'
import * as my_camera from './my_camera'
import * as capture from './pages'

/** Comes back to the page that was on display, also when others have been deleted since. */
export const load = () => ({
  picture: capture.currentPreviews()[capture.shownPage()],
  pages: capture.currentPreviews(),
  isMultiple: my_camera.isMultiple(),
})

export const afterRender = (): void => markPages()

export function leave(next: string): void {
  if (next === 'camera') return
  closeImageLibrary()
  my_camera.stopPreviewCamera().catch((error) => logError(error, 'CLOSING_CAMERA_ERROR'))
}

const thumbnails = () => [...currentPage().querySelectorAll<HTMLElement>('.preview-page')]
const pageOf = (button: HTMLElement) => thumbnails().findIndex((page) => page.contains(button))

/** The page on display has a frame; the last one can't be deleted. */
function markPages(): void {
  for (const [index, page] of thumbnails().entries()) {
    page.querySelector('.js-on-preview-clicked')!.ariaPressed = String(index === capture.shownPage())
    page.querySelector('.js-delete-image-preview')!.classList.toggle('display-n', thumbnails().length === 1)
  }
  currentPage().querySelector('.js-add-other-pic-handler')?.classList.toggle('display-n', !capture.canAddOtherImage())
}

export function showPage(): void {
  const picture = capture.currentPreviews()[capture.shownPage()]!
  currentPage().querySelector<HTMLImageElement>('#preview_photo')!.src = picture
  thumbnails()[capture.shownPage()]?.querySelector('img')?.setAttribute('src', picture)
  markPages()
}

export function onPreviewClicked(thumbnail: HTMLElement): void {
  capture.selectPreviewImage(pageOf(thumbnail))
  showPage()
}

export function onPreviewDeleteImageClicked(bubble: HTMLElement): void {
  capture.deletePreviewImageAtIndex(pageOf(bubble))
  bubble.closest('.preview-page')!.remove()
  showPage()
}

export const onRepeatExpensePicture = (): Promise<boolean> =>
  controller.camera('slide:left', { hasPages: true, repeating_image: true, image_id: capture.shownPage() })

export const addNewPicture = (): Promise<boolean> => controller.camera('slide:left', { hasPages: true })
