import { ocr } from '../core/receipt_reading'
import { getLocalizedString } from '../ui/localization'
import { loader } from '../ui/page'
import { beginVisit } from './visits'

/** Before a form opens that the receipt fills: true as soon as it is read, false when its user has gone elsewhere. */
export async function waitForReceipt(): Promise<boolean> {
  if (!ocr.getServiceIsRunning()) return true
  const isWanted = beginVisit()
  loader('show')
  loader('show_msg', getLocalizedString('lang-wait-for-ocr'))
  const isRead = await ocr.whenRead()
  if (isWanted()) loader('hide')
  return isRead && isWanted()
}
