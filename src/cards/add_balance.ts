import { showDialog } from '../navigation/feedback'
import { pageInPage } from '../navigation/panels'
import { getLocalizedString } from '../ui/localization'

/** The service has no request for it yet. */
export function onAddBalanceToCard(): void {
  pageInPage('hide')
  void showDialog(getLocalizedString('lang-add-balance-unavailable'), getLocalizedString('lang-add-funds-to-zel-card'))
}
