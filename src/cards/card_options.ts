import './card_steps.css'
import settings from 'virtual:settings'
import { logError } from '../core/logging'
import { sessionAtWork } from '../core/session_at_work'
import { canReachServer, say } from '../navigation/feedback'
import { isPageInPageShowing, pageInPage } from '../navigation/panels'
import { getLocalizedString } from '../ui/localization'
import { isShown, loader, part } from '../ui/page'
import { hasTemplate, loadPartialTemplate } from '../ui/templates'
import * as cardState from './card_state'
import { getCardById } from './zel_cards'

/** What the holder can do with a card depends on its platform. */
export function openZelCardOptionsModal({ dataset }: HTMLElement): void {
  if (isPageInPageShowing()) {
    void pageInPage('hide')
    return
  }
  const zel_card = getCardById(dataset.id)
  const template = `zel_card_options_modal_${zel_card?.provider.toLowerCase()}`
  if (!zel_card || !hasTemplate(template)) return
  const back = { customLangKey: { text: getLocalizedString('lang-back') } }
  loadPartialTemplate('navigable_page_in_page', part('.page-in-page'), back)
  loadPartialTemplate(template, part('.page-in-page .js-left-container'), {
    zel_card,
    terms: settings.zel_cards.terms,
    support: `mailto:${settings.support_address}?subject=ZEL%20Card`,
  })
  void pageInPage('show')
}

export async function changeZelCardState(button: HTMLElement): Promise<void> {
  if (!canReachServer()) return
  const { dataset } = button
  const session = sessionAtWork()
  loader('showOnTop')
  try {
    await cardState.changeZelCardState(dataset.id!, dataset.value === 'ACTIVE' ? 'ACTIVE' : 'SUSPENDED')
    // Its user may have closed the sheet, and opened another.
    if (isShown(button)) void pageInPage('hide')
  } catch (error) {
    logError(error, 'OPEN_ZEL_CARD_OPTIONS_ERROR')
    if (!session.aborted) say('problem', getLocalizedString('lang-zel-card-change-state-error'))
  }
}
