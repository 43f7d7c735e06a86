import { logError } from '../../core/logging'
import { adviceOn, say } from '../../navigation/feedback'
import { move } from '../../ui/movement/tween'
import { currentPage } from '../../ui/page'
import { saveImagePreview, shownPage } from '../pages'
import { showPage } from '../preview_screen'
import { getImageAlinated, getPointsFromImage } from './contours'
import type { CornerPoints, Size } from './corners'
import { drawHandles } from './handles'

interface Crop {
  picture: HTMLImageElement
  /** There is none while the receipt is being looked for. */
  outline?: { size: Size; corners: () => CornerPoints }
}

let crop: Crop | undefined

const find = <Found extends Element>(selector: string) => currentPage().querySelector<Found>(selector)!
/** The user may have left it, or the screen. */
const isOpen = (own: Crop) => own === crop && currentPage().contains(own.picture)

/** The picture keeps its shape within its frame. */
function displayedSize({ naturalWidth, naturalHeight }: HTMLImageElement, frame: Size): Size {
  const scale = Math.min(frame.width / naturalWidth, frame.height / naturalHeight)
  return { width: Math.floor(naturalWidth * scale), height: Math.floor(naturalHeight * scale) }
}

const slideIn = (dock: HTMLElement) => void move(dock, { y: ['100%', 0] })

function fail(error: unknown): void {
  logError(error, 'DRAWING_CANVAS_ERROR')
  say('problem', adviceOn(error, 'lang-default-error'))
}

export function enableCropMode(): void {
  const picture = find<HTMLImageElement>('#preview_photo')
  // Crop mode leaves the picture less room; the receipt is to be as large as the preview shows it.
  const frame = { width: picture.clientWidth, height: picture.clientHeight }
  crop = { picture }
  find('.preview').classList.add('is-cropping')
  slideIn(find('.crop-mode-dock'))
  void findReceipt(crop, frame)
}

async function findReceipt(own: Crop, frame: Size): Promise<void> {
  showSearch(true)
  try {
    await own.picture.decode()
    const size = displayedSize(own.picture, frame)
    const corners = await getPointsFromImage(own.picture, size)
    if (isOpen(own)) own.outline = { size, corners: drawHandles(find('.preview-canvas'), size, corners) }
  } catch (error) {
    if (isOpen(own)) fail(error)
  }
  if (isOpen(own)) showSearch(false)
}

function showSearch(isSearching: boolean): void {
  find('.crop-wait').classList.toggle('display-n', !isSearching)
  find<HTMLButtonElement>('.js-accept-crop').disabled = isSearching
}

export function disableCropMode(): void {
  crop = undefined
  find('.preview').classList.remove('is-cropping')
  find('.preview-canvas').replaceChildren()
  find<HTMLElement>('.js-enable-crop-mode').focus({ preventScroll: true })
  slideIn(find('.regular-mode-dock'))
}

/** Puts the straightened receipt in the place of the page on display. */
export async function acceptCrop(): Promise<void> {
  const own = crop
  if (own?.outline) {
    const { size, corners } = own.outline
    try {
      const receipt = await getImageAlinated(own.picture, size, corners())
      if (!isOpen(own)) return
      saveImagePreview(receipt, shownPage())
      showPage()
    } catch (error) {
      if (isOpen(own)) fail(error)
      return
    }
  }
  disableCropMode()
}
