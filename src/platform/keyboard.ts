import { device } from './device'

/** The events of typing. iOS tells of each key before the text changes, and of what is pasted without a key. */
export const typingEvents = (): string => (device.platform === 'iOS' ? 'keydown input' : 'input')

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
