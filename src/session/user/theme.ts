import { settingsRepository } from '../../core/settings'
import { changeStatusBarColor } from '../../ui/phone_bars'

/** The colours of a company by the names of the style's variables, and some settings of its look. */
interface CompanyTheme {
  customStatusBarColor?: string
  custom_logo_route?: string
  cobranding_logo_hidden?: boolean
  terms_of_use?: string
  [variable: string]: unknown
}

export const getCompanyCustomConfig = () =>
  settingsRepository.getSettings<CompanyTheme | undefined>('app_customization')

/** Gives the app the colours of the user's company, or its own again. */
export function customizeStyles(): void {
  const sheet = themeSheet()
  while (sheet.cssRules.length > 0) sheet.deleteRule(sheet.cssRules.length - 1)

  const theme = getCompanyCustomConfig()
  if (!theme) return
  if (theme.customStatusBarColor) changeStatusBarColor(theme.customStatusBarColor)
  for (const [name, value] of Object.entries(theme)) {
    const rule = sheet.cssRules[sheet.insertRule(':root {}', sheet.cssRules.length)] as CSSStyleRule
    rule.style.setProperty(`--${name}`, String(value))
  }
}

/** Comes after the app's own styles, so that its values win. */
function themeSheet(): CSSStyleSheet {
  const found = document.getElementById('css_cobranding')
  const element = found instanceof HTMLStyleElement ? found : document.createElement('style')
  element.id = 'css_cobranding'
  if (!element.isConnected) document.head.append(element)
  return element.sheet!
}
