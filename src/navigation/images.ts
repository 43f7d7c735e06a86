import { logError } from '../core/logging'
import { App } from '../core/requests/older_requests'

/** Loads a picture of the service into an image element; a placeholder shows when it can't be had. */
export async function bgLoadImage(selector: string, address: string): Promise<void> {
  const image = document.querySelector<HTMLImageElement>(selector)
  try {
    const picture = await App.downloadFile(address)
    image?.setAttribute('src', URL.createObjectURL(picture))
  } catch (error) {
    logError(error, 'events.noPicEventHandler')
    image?.setAttribute('src', 'assets/bg-login.png')
  }
}
