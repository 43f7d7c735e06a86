import { file_manager } from '../core/files/file_manager'
import type { ExpenseWithReport } from './with_report'

type Reading = Promise<ExpenseWithReport[] | undefined>

let last: { version: string; reading: Reading } | undefined

/**
 * All stored expenses, to be looked at only; nothing where the phone has no list of them. Thousands take an old phone
 * long to read: as long as the list doesn't change, who asks next gets the same records.
 */
export function listedExpenses(): Reading {
  const version = file_manager.versionOf('tickets')
  if (last?.version !== version) {
    const reading: Reading = file_manager.findJSONInFile('tickets')
    last = { version, reading }
    // Who asks after a failure tries again.
    reading.catch(() => {
      if (last?.reading === reading) last = undefined
    })
  }
  return last!.reading
}
