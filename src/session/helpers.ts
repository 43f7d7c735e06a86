import settings from 'virtual:settings'
import { getActiveCompanyId, isDelegatedSession } from '../core/current_user'
import { getLocalizedString } from '../ui/localization'
import type { Helpers } from '../ui/templates'
import { getCompanyCurrencySymbolOrCode } from './user/companies'
import { getCompanyCustomConfig } from './user/theme'
import { getCurrentUser } from './user/user'

/** Who is at work, for whom, and how their company wants to be shown. */
export const sessionHelpers: Helpers = {
  getCurrentUserName: () => getCurrentUser().name ?? '',

  isUserDelegating: isDelegatedSession,
  getActiveCompanyCurrencySymbolOrCode: () => getCompanyCurrencySymbolOrCode(getActiveCompanyId()),

  getHomeHeaderLogoSrc: () => getCompanyCustomConfig()?.custom_logo_route ?? 'assets/logo.svg',
  /** A mail to support that names the user; the texts are encoded as far as they must be. */
  getDeactivateUserSupportText() {
    const to = getLocalizedString('lang-support-email-to') || settings.support_address
    const subject = getLocalizedString('lang-deactivate-subject')
    const body = getLocalizedString('lang-deactivate-body') + (getCurrentUser().email ?? '')
    return `mailto:${to}?subject=${subject}&body=${body}`
  },
}

export const sessionConditions: Helpers = {
  hasCobranding: () => getCompanyCustomConfig()?.custom_logo_route,
  showCobrandingLogo() {
    const theme = getCompanyCustomConfig()
    return theme && !theme.cobranding_logo_hidden
  },
}
