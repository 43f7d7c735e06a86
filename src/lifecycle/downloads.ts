import { featuresHere } from '../core/late'

/**
 * A list that a login or a synchronization brings to the phone. The expenses that still wait for their upload
 * lie in the same file as the downloaded ones: whoever rewrites it keeps them.
 */
export interface Download {
  /** "first": before a synchronization uploads anything, because the upload needs the list. */
  at: ('login' | 'first' | 'synchronization')[]
  /** Tested when the download would start, after the user has been read again. */
  when?: () => boolean
  /** Also part of a synchronization of the expenses alone. */
  withExpensesOnly?: boolean
  /** A rejection ends the login or the synchronization; what may fail resolves instead. */
  run: () => unknown
}

const added: Download[] = []

export function addDownloads(downloads: Download[]): void {
  added.push(...downloads)
}

/** Starts all downloads of the moment at once, in the order of registration, and waits for them. */
export async function runDownloads(moment: Download['at'][number], expensesOnly = false): Promise<void> {
  await featuresHere()
  const due = added.filter(
    ({ at, when, withExpensesOnly }) =>
      at.includes(moment) && (withExpensesOnly || !expensesOnly) && (when?.() ?? true),
  )
  await Promise.all(due.map(async ({ run }) => run()))
}
