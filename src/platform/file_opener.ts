/** Types that a browser shows without running anything they contain. */
const shown = ['application/pdf', 'image/jpeg', 'image/png']

/** Opens a file in the viewer for its type, else saves it among the downloads. */
export function openInViewer(file: File): void {
  const address = URL.createObjectURL(file)
  setTimeout(() => URL.revokeObjectURL(address), 60_000)
  if (shown.includes(file.type) && window.open(address, '_blank')) return
  Object.assign(document.createElement('a'), { href: address, download: file.name }).click()
}
