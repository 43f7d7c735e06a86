/** The bar with clock and battery above the app; browsers on phones take its colour from the page. */
export const statusBar = {
  isVisible: true,
  show(): void {
    statusBar.isVisible = true
  },
  hide(): void {
    statusBar.isVisible = false
  },
  /** A browser lays no bar over the page, and chooses the colour of its text itself. */
  setOverlay(_isOver: boolean): void {},
  setStyle(_style: 'black opaque' | 'light content'): void {},
  setBackgroundColor(color: string): void {
    const meta = document.querySelector<HTMLMetaElement>('meta[name="theme-color"]') ?? document.createElement('meta')
    if (meta.content === color) return
    meta.name = 'theme-color'
    meta.content = color
    document.head.append(meta)
  },
}
