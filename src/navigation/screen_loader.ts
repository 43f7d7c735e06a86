/** Shows a screen: renders its template and moves page, header and title together. Resolves true when it is in place. */
export function beforeLoadTemplate(
  _template: string,
  _animation: string | undefined,
  _data: unknown,
  _back?: boolean,
): Promise<boolean> {
  throw new Error('unbuilt')
}
/** The title's markup, with the delegator's name in a delegated session. */
export function generateMiga(_key: string): string {
  throw new Error('unbuilt')
}
/** The section that shows the screen on display. */
export function currentPage(): HTMLElement {
  throw new Error('unbuilt')
}
export function bgLoadImage(_selector: string, _address: string, _zoomTargetId?: string): Promise<void> {
  throw new Error('unbuilt')
}
export function showDownloadImageLink(_remoteAddress: string | undefined, _name: string, _element: HTMLElement): void {
  throw new Error('unbuilt')
}
