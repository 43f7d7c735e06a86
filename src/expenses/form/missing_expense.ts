import { showContentUnavailableModal } from '../../navigation/links'

/** What a form rejects with whose expense has gone since its row was drawn. */
export class ExpenseMissing extends Error {}

/** Tells the user of it; false for any other failure. */
export function explainMissing(failure: unknown): boolean {
  if (!(failure instanceof ExpenseMissing)) return false
  showContentUnavailableModal()
  return true
}
