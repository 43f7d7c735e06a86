import type { Expense } from '../core/records/expense'

export interface DownloadContext {
  /** Expenses that are not on the server yet; whoever rewrites the list keeps them. */
  unsynced: Expense[]
}

/** A list that a login or a synchronization brings to the phone. */
export interface Download {
  name: string
  at: ('login' | 'synchronization')[]
  /** Tested when the download would start, after the user has been read again. */
  when?: () => boolean
  /** Also part of a synchronization of the expenses alone. */
  withExpensesOnly?: boolean
  /** A rejection ends the login or the synchronization; whoever may fail resolves instead. */
  run: (context: DownloadContext) => unknown
}

const added: Download[] = []

export function addDownloads(downloads: Download[]): void {
  added.push(...downloads)
}

/** Starts the batch at once, in the order of registration, and waits for all of it. */
export function runDownloads(
  _moment: 'login' | 'synchronization',
  _context: DownloadContext,
  _expensesOnly?: boolean,
): Promise<void> {
  throw new Error('unbuilt')
}
