import { apiPath } from '../core/config/global'
import { companyHeader } from '../core/current_user'
import { logError } from '../core/logging'
import { controller } from '../core/registry'
import { type Answer, apiProvider } from '../core/requests/api_provider'
import { sessionAtWork } from '../core/session_at_work'
import { syncController } from '../lifecycle/synchronization'
import { showToast } from '../navigation/feedback'
import { feedbackModal, showGenericErrorModal } from '../navigation/modals'
import { getLocalizedString } from '../ui/localization'
import { loader } from '../ui/page'

/** Puts a receipt into the invoice of the same purchase; the server does it. */
export const mergeExpenses = (invoiceId: string, receiptId: string): Promise<Answer> =>
  apiProvider.sendRequest(
    'POST',
    apiPath('ticket', encodeURIComponent(invoiceId), 'actions', 'merge-expense'),
    companyHeader(),
    { expense_to_merge: receiptId },
  )

/** The user has seen both expenses side by side, and says that they are one. */
export async function mergeExpensesEventHandlers(button: HTMLElement): Promise<void> {
  const session = sessionAtWork()
  const id = (name: string) => button.getAttribute(`${name}-data-id`) ?? ''
  loader('showOnTop')
  try {
    await mergeExpenses(id('cfdi'), id('merge'))
  } catch (error) {
    if (sessionAtWork() !== session) return
    logError(error, 'MERGING_EXPENSES_ERROR')
    loader('hide')
    await feedbackModal('hide')
    showGenericErrorModal('lang-merge-error')
    return
  }
  await syncController.synchronize(false, 'same-user', true)
  if (sessionAtWork() !== session) return
  await feedbackModal('hide')
  void showToast({ body: getLocalizedString('lang-merged-expense-success'), background_color_class: 'bg-c-1' }, 2000)
  await controller.home()
}
