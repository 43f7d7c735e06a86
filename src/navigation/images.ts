import { logError } from '../core/logging'
import { App } from '../core/requests/older_requests'
import { hammerIt } from '../ui/zoom'

/** Loads a picture of the service into an image element; a placeholder shows when it can't be had. */
export async function bgLoadImage(selector: string, address: string, zoomTargetId?: string): Promise<void> {
  const image = document.querySelector<HTMLImageElement>(selector)
  try {
    const picture = await App.downloadFile(address)
    document.getElementById('no_pic_download')?.classList.add('display-n')
    image?.setAttribute('src', URL.createObjectURL(picture))
    const zoomTarget = zoomTargetId ? document.getElementById(zoomTargetId) : null
    if (zoomTarget) await hammerIt(zoomTarget)
  } catch (error) {
    logError(error, 'events.noPicEventHandler')
    image?.setAttribute('src', 'assets/bg-login.png')
  }
}

/** Tells the element that downloads a picture which one to fetch. */
export function showDownloadImageLink(remoteAddress: string | undefined, name: string, element: HTMLElement): void {
  if (!remoteAddress) return
  element.dataset.url = remoteAddress
  element.dataset.name = name
}
