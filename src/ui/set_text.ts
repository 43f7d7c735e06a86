/** Writes a text where it doesn't stand yet: also for the same one the browser would lay out the page again. */
export function setText(element: Element, text: string): void {
  if (element.textContent !== text) element.textContent = text
}
