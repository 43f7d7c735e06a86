import { openWindow } from './in_app_browser'

/** Opens a page beside the app, which it can come back to through a link of the app's scheme. */
export async function openBrowserTab(url: string): Promise<void> {
  if (!openWindow(url)) throw new Error('The browser has opened no tab')
}
