import { socket } from '../core/socket'

/** What a synchronization needs of the features beside their downloads. */
export const sockets = {
  /** Reads the user again; rejects with the code "NO_APP_COMPANIES" when no company is open to the app. */
  reloadUser: socket<() => Promise<void>>(async () => undefined),
}

export class SyncController {
  /** Asks the server whether the phone is up to date, and synchronizes when it is not. */
  lastSync(): void {
    throw new Error('unbuilt')
  }
  synchronize(_auto?: boolean, _sameUser?: boolean | string, _syncOnlyExpenses?: boolean): Promise<void> {
    throw new Error('unbuilt')
  }
}

export const syncController = new SyncController()
