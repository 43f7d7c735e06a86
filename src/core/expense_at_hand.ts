/**
 * Somebody enters an expense on several screens, from its first picture to the save. These share what is known of it, and
 * no other screen does: whoever looks at another expense in between comes back to this one with all that it had.
 */
export interface ExpenseAtHand {
  /** Of a stored one. */
  readonly id?: string
  /** What it lacks, when a company card or the mail robot has made it. */
  readonly lacks?: 'picture' | 'category'
}

let atHand: ExpenseAtHand = {}

/** That of the screen in front. */
export const expenseAtHand = (): ExpenseAtHand => atHand

/** Who goes on as soon as their expense is at hand again. */
const waiting = new WeakMap<ExpenseAtHand, (() => void)[]>()

/** The frame calls it when a screen comes to the front. */
export function takeInHand(expense: ExpenseAtHand): void {
  atHand = expense
  const released = waiting.get(expense) ?? []
  waiting.delete(expense)
  for (const goOn of released) goOn()
}

/** Runs a step for an expense that isn't at hand yet. What comes after the step's first wait no longer counts to it. */
export function withExpense<Result>(expense: ExpenseAtHand, step: () => Result): Result {
  const before = atHand
  atHand = expense
  try {
    return step()
  } finally {
    atHand = before
  }
}

/** For work that fills the form: waits for as long as another expense is at hand. */
export async function comesToHand(expense: ExpenseAtHand): Promise<void> {
  while (atHand !== expense)
    await new Promise<void>((resolve) => waiting.set(expense, [...(waiting.get(expense) ?? []), resolve]))
}

/** Something that each expense at hand has for itself. It is gone with the last screen that leads to it. */
export function ofExpense<Kept extends object>(begin: () => Kept): (expense?: ExpenseAtHand) => Kept {
  const kept = new WeakMap<ExpenseAtHand, Kept>()
  return (expense = atHand) => {
    const known = kept.get(expense) ?? begin()
    kept.set(expense, known)
    return known
  }
}
