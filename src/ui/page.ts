/** The fixed parts of the page around the screens: loading overlay, dimming layers, header, action bar. */

export function loader(_action: 'show' | 'showOnTop' | 'hide' | 'show_msg', _message?: string): void {}
export function navOverlay(_action: 'show' | 'hide'): void {}
export function overlay(_action: 'show' | 'hide', _name: string): void {}
export function showHeader(): Promise<unknown> {
  throw new Error('unbuilt')
}
export function hideHeader(): Promise<unknown> {
  throw new Error('unbuilt')
}
export function showActionBar(_template: string): Promise<unknown> {
  throw new Error('unbuilt')
}
export function hideActionBar(_template: string): Promise<unknown> {
  throw new Error('unbuilt')
}
