import { getCurrentUserActiveCompany } from '../core/current_user'
import { settingsRepository } from '../core/settings'
import { addMenu, isAddMenuOpen } from '../navigation/panels'
import { getLocalizedString } from '../ui/localization'

/** Which ways of making an expense the company offers. */
function offerCreationButtons(): void {
  const offered = settingsRepository.getSettings<string[] | null>('expense_types_available_to_create')
  for (const button of document.querySelectorAll<HTMLElement>('[data-creates]'))
    button.classList.toggle('display-n', Boolean(offered?.length) && !offered!.includes(button.dataset.creates!))
}

/** Each company measures in its own unit. */
function nameMileage(): void {
  const label = document.querySelector('[data-creates="kilometres"] .tag-lang')
  if (!label) return
  const key = getCurrentUserActiveCompany()?.distance_unit === 'MI' ? 'lang-miles' : 'lang-kilometres'
  label.className = `tag-lang ${key}`
  label.textContent = getLocalizedString(key)
}

/** Opens or closes the menu with the kinds of expense. */
export function toggleAddMenu(): Promise<unknown> {
  if (isAddMenuOpen()) return addMenu('hide')
  offerCreationButtons()
  nameMileage()
  return addMenu('show')
}
