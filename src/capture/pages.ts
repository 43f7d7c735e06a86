import { type ExpenseAtHand, ofExpense } from '../core/expense_at_hand'
import { drawableScale } from '../platform/canvas'
import * as my_camera from './my_camera'

interface Capture {
  /** The pages of the receipt that is being photographed, as data URLs; the company decides whether there can be several. */
  pages: string[]
  /** The number of the page on display. */
  shown: number
}

const capture = ofExpense<Capture>(() => ({ pages: [], shown: 0 }))

export const currentPreviews = (): readonly string[] => capture().pages
export const hasPages = (expense: ExpenseAtHand): boolean => capture(expense).pages.length > 0
export const shownPage = (): number => capture().shown

export const resetPreviews = (): unknown => Object.assign(capture(), { pages: [], shown: 0 })

/** Adds a page, or puts it in the place of another; it is the one on display from now on. */
export function saveImagePreview(picture: string, place = currentPreviews().length): void {
  const { pages } = capture()
  const index = my_camera.isMultiple() ? Math.min(place, pages.length) : 0
  Object.assign(capture(), {
    pages: my_camera.isMultiple() ? pages.toSpliced(index, 1, picture) : [picture],
    shown: index,
  })
}

/** Deletes a page. If it was on display, the one before is now. */
export function deletePreviewImageAtIndex(index: number): void {
  const { pages, shown } = capture()
  Object.assign(capture(), {
    pages: pages.toSpliced(index, 1),
    shown: index <= shown ? Math.max(shown - 1, 0) : shown,
  })
}

export function selectPreviewImage(index: number): void {
  capture().shown = index
}

export const canAddOtherImage = (): boolean => my_camera.isMultiple() && currentPreviews().length < my_camera.maxPages()

/** The picture that is read: several pages lie in it one below the other. */
export async function getBase64ImageToSendToOcr(): Promise<string> {
  const { pages } = capture()
  if (pages.length < 2) {
    if (!pages[0]) throw new Error('There is no picture')
    return pages[0]
  }
  const { width, height } = my_camera.max_resolution
  const zoom = drawableScale(width, height * pages.length)
  const size = { width: Math.floor(width * zoom), height: Math.floor(height * pages.length * zoom) }
  const canvas = Object.assign(document.createElement('canvas'), size)
  const drawing = canvas.getContext('2d')!
  drawing.scale(zoom, zoom)
  for (const [index, page] of pages.entries()) {
    const picture = Object.assign(new Image(), { src: page })
    await picture.decode()
    // One from the library can be larger than its part.
    const scale = Math.min(1, width / picture.width, height / picture.height)
    drawing.drawImage(picture, 0, height * index, picture.width * scale, picture.height * scale)
  }
  return canvas.toDataURL(my_camera.img_content_type, 0.85)
}
