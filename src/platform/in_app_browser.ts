/** Opens a page, a mail or a telephone number outside the app. */
export function openInAppBrowser(url: string): void {
  openWindow(url)
}

/** Links come from records and messages too: none of them may run code in the app's name. */
export function openWindow(url: string): Window | null {
  const { protocol } = new URL(url, location.href)
  if (!['http:', 'https:', 'mailto:', 'tel:'].includes(protocol)) return null
  const opened = window.open(url, '_blank')
  if (opened) opened.opener = null
  return opened
}
