import { openOnPhone, openWindow, phoneBrowser } from './in_app_browser'
import { isIphone, isPhone, quietly } from './phone'

/** An iPhone shows every secure page over the app, in place of another app. */
export const opensInTab = (url: string): boolean => isIphone && url.startsWith('https')

let opened: Window | null | undefined

/**
 * Opens a page beside the app, which it can come back to through a link of the app's scheme. False when a browser wants a tap
 * for it.
 */
export async function openBrowserTab(url: string): Promise<boolean> {
  if (isPhone) {
    await openOnPhone(url, true)
    return true
  }
  opened = openWindow(url)
  if (opened === undefined) throw new Error('The link leads nowhere')
  return opened !== null
}

/** The page has done what it was opened for. */
export function closeBrowserTab(): void {
  // Android has taken it away by then, and would open it anew. On an iPhone nothing may be open.
  if (isIphone) quietly(phoneBrowser.close())
  opened?.close()
  opened = undefined
}
