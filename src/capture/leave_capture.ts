import { ocr } from '../core/receipt_reading'
import { controller, modules } from '../core/registry'
import { app_history } from '../navigation/history'
import type { CameraData } from './camera_screen'
import { hasForm, returnToForm } from './open_form'

/**
 * The way back out of the camera and the preview: to the pages that are there already, to the form that the picture was
 * meant for, as its user left it, or to where they came from.
 */
export function leaveCapture(): void {
  const { history, current_position } = app_history
  const [shown, below] = [history[current_position], history[current_position - 1]]
  const [, data] = (shown?.params ?? []) as [string, CameraData?]
  if (shown?.name === 'camera' && data?.hasPages) {
    // From there the next step back ends the capture.
    app_history.updateTemplateParams('camera', ['slideV:up'])
    void controller.preview('slide:right')
  } else if (hasForm() && (below?.name === 'newTicket' || below?.name === 'detail')) {
    // Who doesn't wait for the reading fills in the form by hand.
    ocr.giveUpReading()
    void returnToForm()
  } else if (shown?.name === 'camera' && modules.expenseController.comesFromAnZelCardExpense()) {
    // A card expense that waits for its photo goes on without one.
    app_history.removeTemplateFromHistory('camera')
    ocr.resetData()
    void controller.select_category('slideV:up')
  } else app_history.goBack()
}
