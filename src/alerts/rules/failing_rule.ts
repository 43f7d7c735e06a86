import { logError } from '../../core/logging'

/** One rule that a company has set up badly mustn't keep all its people from saving: what it would say is left out. */
export function unlessItFails<Result>(check: () => Result, otherwise: Result): Result {
  try {
    return check()
  } catch (error) {
    logError(error, 'POLICY_RULE_ERROR')
    return otherwise
  }
}
