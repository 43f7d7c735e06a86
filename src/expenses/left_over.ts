import { file_manager } from '../core/files/file_manager'
import { logError } from '../core/logging'
import { sessionAtWork } from '../core/session_at_work'
import { inTurnToSend } from '../lifecycle/uploads'
import { app_history } from '../navigation/history'
import { lookAtExpenses } from './expense_repository'
import { sendWaiting } from './upload_expenses'

/**
 * Sends what was left on the phone, without anybody waiting for it: a server that has nothing new for the phone asks for no
 * synchronization that would take it along.
 */
export async function sendLeftOver(): Promise<void> {
  const session = sessionAtWork()
  if (!(await lookAtExpenses()).some(({ unsync }) => unsync)) return
  const before = file_manager.versionOf('tickets')
  try {
    await inTurnToSend(async () => sessionAtWork() === session && sendWaiting())
  } catch (error) {
    logError(error, 'EXPENSE_UPLOAD_ERROR')
  }
  if (sessionAtWork() === session && file_manager.versionOf('tickets') !== before) app_history.reloadList(false)
}
