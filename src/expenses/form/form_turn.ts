import { ocr } from '../../core/receipt_reading'
import { sessionAtWork } from '../../core/session_at_work'
import { expenseModel } from '../../core/state_models'
import { watchVisit } from '../../navigation/visits'

let last: Promise<unknown> = Promise.resolve()

/**
 * All forms of expenses share one state. One that its user has given up on the way is done with it before the next begins,
 * which would show, and save, what belongs to the other.
 */
export function inFormTurn<Data>(load: () => Promise<Data>): Promise<Data> {
  const data = last.then(load)
  last = data.catch(() => undefined)
  return data
}

/** Loads the form of another expense. When its user turns back on the way, the form that stays gets its state back. */
export function loadForm<Data>(load: () => Promise<Data>): Promise<Data> {
  const [session, isWanted] = [sessionAtWork(), watchVisit()]
  return inFormTurn(async () => {
    const [state, reading] = [expenseModel.getData(), ocr.getData()]
    try {
      return await load()
    } finally {
      // After a logout it belongs to nobody.
      if (!isWanted() && !session.aborted) {
        expenseModel.setData(state)
        ocr.setData(reading)
      }
    }
  })
}
