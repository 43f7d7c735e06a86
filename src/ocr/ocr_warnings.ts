import { getActiveCompanyId, getCurrentUser } from '../core/current_user'
import { features } from '../core/features'
import { ocr } from '../core/receipt_reading'
import { modules } from '../core/registry'
import { expenseModel } from '../core/state_models'
import { setFeedbackBlocking } from '../navigation/modals'

/** The alert type that complains about pictures nobody can read. */
const expense_photo_unreadable = 8

/**
 * Tells the user what their company minds in the picture. True when there is something: the buttons of the modal go on
 * then, to the form of the category that was just chosen, or to whichever screen comes next.
 */
export function handleOcrWarnings(hasJustChosenCategory: boolean): boolean {
  const isWatched = modules.alertController.userCompanyHasAlertType(expense_photo_unreadable)
  if (!isWatched || !features.hasFeature(features.FEATURE_APP_ALERTS)) return false
  const receipt = ocr.getData()
  const element = {
    company_id: getActiveCompanyId(),
    user_id: getCurrentUser()?.id,
    role_id: modules.userController.getCurrentUserRoleId(),
    type_id: Number(receipt.type_id) || 1,
    category_id: Number(receipt.categoryId ?? expenseModel.getData('ocr_category')),
  }
  const origin = hasJustChosenCategory ? 'photo' : 'form'
  const isShown = modules.warningsController.handleWarnings(
    element,
    'onOcrResultProcessed',
    null,
    { ocr: receipt },
    { goOn: `js-on-confirm-photo-after-warning-from-${origin}`, back: 'js-on-cancel-photo-after-warning' },
  )
  // Only the buttons know what comes next.
  if (isShown) setFeedbackBlocking(true)
  return Boolean(isShown)
}
