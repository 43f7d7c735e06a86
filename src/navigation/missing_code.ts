import { CodeMissing } from '../core/late'
import { sendHttp } from '../core/requests/http'
import { getLocalizedString } from '../ui/localization'
import { adviceOn, askBefore, say } from './feedback'

/**
 * Says why what the user has asked for doesn't open. Code that is gone while the app itself can be had has made way for a
 * newer version, and a new start brings that.
 */
export function explainFailure(error: unknown): void {
  const advise = () => say('problem', adviceOn(error, 'lang-default-error'))
  if (!(error instanceof CodeMissing)) {
    advise()
    return
  }
  const button = { name: getLocalizedString('lang-app-update'), event_class: 'js-restart-app' }
  sendHttp({ method: 'HEAD', url: document.baseURI }).then(
    () => void askBefore('', getLocalizedString('lang-app-outdated'), button),
    advise,
  )
}
