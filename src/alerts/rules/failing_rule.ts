import { logError } from '../../core/logging'

/** A rule that a company has set up badly is left out: it mustn't keep all its people from saving. */
export function unlessItFails<Result>(check: () => Result, otherwise: Result): Result {
  try {
    return check()
  } catch (error) {
    logError(error, 'POLICY_RULE_ERROR')
    return otherwise
  }
}
