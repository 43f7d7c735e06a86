/** Offers what is still hidden of a long file; the button goes with the last of it. */
export function showMoreButton(body: HTMLElement, remaining: number, unit: 'rows' | 'lines'): void {
  const place = body.querySelector('.dm-more') as HTMLElement
  // Whoever pages with the keyboard keeps the button that has the focus.
  if (remaining > 0 && !place.firstElementChild)
    place.innerHTML = '<button type="button" class="button" id="dev-show-more"></button>'
  if (remaining > 0) place.firstElementChild!.textContent = `Show more (${remaining} ${unit} remaining)`
  else place.replaceChildren()
}
