import './external_links.css'
import { controller, modules } from '../core/registry'
import { askBefore } from '../navigation/feedback'
import { feedbackModal } from '../navigation/modals'
import { getLocalizedString } from '../ui/localization'

export const load = () => modules.companyController.getHelpMenu()

/** Asks before a page outside the app opens. */
export function externalLinkClick({ dataset: { url, target } }: HTMLElement): void {
  if (!url) return
  if (target === '_self') {
    controller.openLinkInAppBrowser(url, target)
    return
  }
  const question = `${getLocalizedString('lang-external-links-message')}\n\n${url}`
  void askBefore(getLocalizedString('lang-warning'), question, {
    name: getLocalizedString('lang-continue'),
    event_class: 'js-external-link-open',
    data_attributes: { url },
  })
}

export function externalLinkOpen({ dataset }: HTMLElement): void {
  if (dataset.url) controller.openLinkInAppBrowser(dataset.url)
  void feedbackModal('hide')
}
