import './external_links.css'
import { controller, modules } from '../core/registry'
import { asks } from '../navigation/feedback'
import { getLocalizedString } from '../ui/localization'

export const load = () => modules.companyController.getHelpMenu()

/** Asks before a page outside the app opens. */
export async function externalLinkClick({ dataset: { url, target } }: HTMLElement): Promise<void> {
  if (!url) return
  if (target === '_self') {
    controller.openLinkInAppBrowser(url, target)
    return
  }
  const question = `${getLocalizedString('lang-external-links-message')}\n\n${url}`
  const goOn = { name: getLocalizedString('lang-continue') }
  if (await asks(getLocalizedString('lang-warning'), question, goOn)) controller.openLinkInAppBrowser(url)
}
