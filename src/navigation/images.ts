import { logError } from '../core/logging'
import { App } from '../core/requests/app_requests'

/** Stands in for a picture that can't be had. */
export const noPicture = 'assets/bg-login.png'

/** Shows a picture in an image element; the file needn't stay in memory after that. */
export async function showPicture(image: HTMLImageElement, file: Blob): Promise<void> {
  const address = URL.createObjectURL(file)
  image.src = address
  await image.decode().finally(() => URL.revokeObjectURL(address))
}

/** Loads a picture of the service into an image element; a placeholder shows when it can't be had. */
export async function bgLoadImage(selector: string, address: string): Promise<void> {
  const image = document.querySelector<HTMLImageElement>(selector)
  if (!image) return
  try {
    await showPicture(image, await App.downloadFile(address))
  } catch (error) {
    logError(error, 'events.noPicEventHandler')
    image.src = noPicture
  }
}
