/** Loads styles that the app brings with a screen. */
export function addStyles(href: string): Promise<unknown> {
  const link = Object.assign(document.createElement('link'), { rel: 'stylesheet', href })
  document.head.append(link)
  return new Promise((resolve) => link.addEventListener('load', resolve))
}
