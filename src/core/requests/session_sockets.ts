import { socket } from '../socket'

/** An action that can run again once its token has been refreshed; an empty record stands for none. */
export interface ParkedAction {
  name?: string
  params?: unknown[]
}

/** What the request layers need of the session and the screens, which lie further right. */
export const sessionSockets = {
  /** Ends a delegated session and restores the user's own. */
  delegatedLogout: socket<() => Promise<unknown>>(async () => undefined),
  /** Ends the session and opens the login screen; `done` runs once it shows. */
  logout: socket<(animation?: string, done?: () => void, delay?: boolean) => unknown>(() => undefined),
  /** A toast: text keys of title and body. */
  showRequestError: socket<(title: string, body: string) => unknown>(() => undefined),
  hideFeedback: socket<() => unknown>(() => undefined),
  hideLoader: socket<() => unknown>(() => undefined),
  openTabBrowser: socket<(url: string) => Promise<unknown>>(async () => undefined),
  /** The history's own record, not a copy: each parking makes a new one. */
  pendingMethod: socket<() => ParkedAction>(() => ({})),
  executePendingMethod: socket<() => unknown>(() => undefined),
  emptyPendingMethod: socket<() => unknown>(() => undefined),
}
