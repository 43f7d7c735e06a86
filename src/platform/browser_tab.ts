import { openOnPhone, openWindow, phoneBrowser } from './in_app_browser'
import { isPhone, quietly } from './phone'

let opened: Window | null = null

/** Opens a page beside the app, which it can come back to through a link of the app's scheme. */
export async function openBrowserTab(url: string): Promise<void> {
  if (isPhone) return openOnPhone(url, true)
  opened = openWindow(url)
  if (!opened) throw new Error('The browser has opened no tab')
}

/** The page has done what it was opened for. */
export function closeBrowserTab(): void {
  // Nothing may be open.
  if (isPhone) quietly(phoneBrowser.close())
  opened?.close()
  opened = null
}
