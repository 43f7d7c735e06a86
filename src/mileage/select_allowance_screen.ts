import type { Allowance } from '../core/records/allowance'
import { offeredAllowances } from './allowance_choice'

/** The allowances for a new expense; with a picture that was just taken, those that ask for one. */
export async function load(withPhoto?: boolean): Promise<{ categories: Allowance[] }> {
  return { categories: await offeredAllowances(withPhoto) }
}
