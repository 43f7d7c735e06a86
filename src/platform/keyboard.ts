/** The soft keyboard, which is up while something can be typed into. */
export const keyboard = {
  get isVisible(): boolean {
    return document.activeElement?.matches('input, textarea') ?? false
  },
  show(): void {
    const { virtualKeyboard } = navigator as Navigator & { virtualKeyboard?: { show(): void } }
    virtualKeyboard?.show()
  },
  hide(): void {
    if (keyboard.isVisible) (document.activeElement as HTMLElement).blur()
  },
}
