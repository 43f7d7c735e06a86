/** Writes a text unless it stands there already: the browser would lay out the page again, also for the same text. */
export function setText(element: Element, text: string): void {
  if (element.textContent !== text) element.textContent = text
}
