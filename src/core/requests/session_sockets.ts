import { socket } from '../socket'

/** What the request layers need of the session and the screens, which lie further right. */

/** Ends a delegated session and restores the user's own. */
export const delegatedLogout = socket<() => Promise<unknown>>(async () => undefined)
/** Ends the session and opens the login screen; `done` runs once it shows. */
export const logout = socket<(animation?: string, done?: () => void, delay?: boolean) => unknown>(() => undefined)
/** A toast: text keys of title and body. */
export const showRequestError = socket<(title: string, body: string) => unknown>(() => undefined)
export const hideFeedback = socket<() => unknown>(() => undefined)
export const hideLoader = socket<() => unknown>(() => undefined)
export const openTabBrowser = socket<(url: string) => Promise<unknown>>(async () => undefined)

/** An action that can run again once its token has been refreshed; an empty record stands for none. */
export interface ParkedAction {
  name?: string
  params?: unknown[]
}
/** The history's own record, not a copy: each parking makes a new one. */
export const pendingMethod = socket<() => ParkedAction>(() => ({}))
export const executePendingMethod = socket<() => unknown>(() => undefined)
export const emptyPendingMethod = socket<() => unknown>(() => undefined)

/** The company of the team report under review; the report PDF is asked in its name. */
export const companyOfReportUnderReview = socket<() => number | undefined>(() => undefined)
