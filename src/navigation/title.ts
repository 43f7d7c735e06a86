import { getCurrentUser, isDelegatedSession } from '../core/current_user'
import { findText, getLocalizedString } from '../ui/localization'
import { escapeMarkup } from '../ui/templates'

/** The title's markup, with the name of the user in a delegated session. */
export const generateMiga = (key: string): string => titleWith(findText(key), `tag-lang ${key}`)

/** The same for a screen that bears the name of its record. */
export const titleOfRecord = (name: unknown): string => titleWith(escapeMarkup(name))

function titleWith(title: string, classes = ''): string {
  if (!isDelegatedSession()) return `<h1 class="dosis ${classes} font-size-l color-0">${title}</h1>`
  const label = getLocalizedString('lang-delegatee-session').trim()
  return (
    `<h1 class="dosis ${classes} font-size-l color-white">${title}</h1> ` +
    `<span class="font-size-xs color-1">${label} <b class="font-weight-b">${escapeMarkup(getCurrentUser()?.name ?? '')}</b></span>`
  )
}

/** What a screen says its title is: a text key, or markup in which the template has escaped every name. */
export function titleOf(page: HTMLElement): string | undefined {
  const title = page.querySelector<HTMLInputElement>('input#miga')?.value
  return title?.startsWith('lang-') ? generateMiga(title) : title
}
