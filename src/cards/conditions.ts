import { isTicked, tick } from '../ui/check_mark'
import { currentPage } from '../ui/page'

/** A card is accepted only by who says that they know what it may be used for. */
export function zelCardLimitsCheckbox(choice: HTMLElement): void {
  const isInformed = !isTicked(choice)
  tick(choice, isInformed)
  const button = currentPage().querySelector('#accept-zel-card-limits-button')
  button?.classList.toggle('js-activable-card', !isInformed)
  button?.setAttribute('aria-disabled', String(!isInformed))
}
