import { openOnPhone, openWindow, phoneBrowser } from './in_app_browser'
import { isIphone, isPhone, quietly } from './phone'

let opened: Window | null = null

/** Opens a page beside the app, which it can come back to through a link of the app's scheme. */
export async function openBrowserTab(url: string): Promise<void> {
  if (isPhone) return openOnPhone(url, true)
  opened = openWindow(url)
  if (!opened) throw new Error('The browser has opened no tab')
}

/** The page has done what it was opened for. */
export function closeBrowserTab(): void {
  // Android has taken it away by then, and would open it anew. On an iPhone nothing may be open.
  if (isIphone) quietly(phoneBrowser.close())
  opened?.close()
  opened = null
}
