import { settingsRepository } from '../core/settings'
import { opensInTab } from '../platform/browser_tab'
import { addressOf } from '../platform/in_app_browser'
import { getCurrentLanguage, getLocalizedString } from '../ui/localization'

/** By the app's codes of languages. */
type Texts = Record<string, string | undefined>

interface HelpCard {
  label?: Texts | null
  description?: Texts | null
  icon?: string
  url?: string
  in_app?: boolean
}

interface HelpMenu {
  label?: Texts
  icon?: string
  cards?: HelpCard[]
}

const textOf = (texts?: Texts | null): string | undefined => texts?.[getCurrentLanguage()] || texts?.en || texts?.es

const hasTexts = (texts?: Texts | null) => Object.keys(texts ?? {}).length > 0

/** The company's own help, in the user's language. */
export function getHelpMenu() {
  const { label, icon, cards } = settingsRepository.getSettings<HelpMenu>('help_menu', {})
  return {
    title: textOf(label) || getLocalizedString('lang-external-links'),
    icon: icon || 'icon-help',
    cards: (cards ?? [])
      .filter((card) => hasTexts(card?.label))
      .map((card) => ({
        icon: card.icon,
        url: card.url && addressOf(card.url),
        label: textOf(card.label),
        description: textOf(card.description),
        inApp: Boolean(card.in_app) && !opensInTab(card.url ?? ''),
      })),
  }
}

/** Gives the menu's entry the company's words and icon. */
export function loadHelpMenu(): void {
  const label = document.querySelector('.js-help-menu-label')
  const icon = document.querySelector('.js-help-menu-icon')
  if (!label || !icon) return
  const menu = getHelpMenu()
  label.textContent = menu.title
  icon.classList.remove(...[...icon.classList].filter((name) => name.startsWith('icon-')))
  icon.classList.add(menu.icon)
}
