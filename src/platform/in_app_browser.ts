/** Opens a page, a mail or a telephone number: in the system's browser, or with another target in the app's own. */
export function openInAppBrowser(url: string, target = '_system'): void {
  openWindow(url, target === '_system' ? '_blank' : 'in_app_browser')
}

/** Links come from records and messages too: none of them may run code in the app's name. */
export function openWindow(url: string, target = '_blank'): Window | null {
  const { protocol } = new URL(url, location.href)
  if (!['http:', 'https:', 'mailto:', 'tel:'].includes(protocol)) return null
  const opened = window.open(url, target)
  if (opened) opened.opener = null
  return opened
}
