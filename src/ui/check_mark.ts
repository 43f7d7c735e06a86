/** A choice holds a `custom-check`, which shows whether it is taken. */
export const isTicked = (choice: Element): boolean => choice.querySelector('.custom-check.checked') !== null

/** Ticks a choice, for eyes and for screen readers, or takes the tick away. */
export function tick(choice: Element, isOn: boolean): void {
  choice.setAttribute('aria-checked', String(isOn))
  for (const name of ['checked', 'icon-check']) choice.querySelector('.custom-check')?.classList.toggle(name, isOn)
}
