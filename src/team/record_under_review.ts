import { logError } from '../core/logging'
import { isRefusal } from '../core/requests/answers'
import { sessionAtWork } from '../core/session_at_work'
import { Store } from '../core/store'
import { isEntered } from '../navigation/screen_table'
import { movedRecord } from '../navigation/status_action'

interface Reviewed {
  _id: string
  status_id: number
}

type Answers<Item extends Reviewed> = [record: Item, actions: unknown[], ...others: unknown[]]

/**
 * What a colleague's record is drawn from. Who comes back to it on a bad line finds it as it was: nobody is held on the
 * form of an action that the server has carried out.
 */
export async function answersFor<Item extends Reviewed, T extends Answers<Item>>(
  id: string,
  request: Promise<T>,
): Promise<T> {
  const session = sessionAtWork()
  try {
    const answers = await request
    if (!session.aborted) {
      Store.setData('recordUnderReview', { id, answers })
      Store.remove('movedRecord')
    }
    return answers
  } catch (failure) {
    const last = Store.getData<{ id: string; answers: T }>('recordUnderReview')
    if (isEntered() || isRefusal(failure) || last?.id !== id) throw failure
    logError(failure, 'RECORD_UNDER_REVIEW_ERROR')
    const [record, , ...others] = last.answers
    const moved = movedRecord(id)
    return moved ? ([{ ...record, status_id: moved.status_id }, [], ...others] as unknown as T) : last.answers
  }
}
