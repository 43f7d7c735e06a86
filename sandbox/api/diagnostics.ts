import type { Requests } from '../call.ts'

/** What the app reports of itself; tests read it in the state. */
export const diagnostics: Requests = {
  'POST /sandbox/crash-reports': ({ state, fields }) => void state.crash_reports.push(fields),
  'POST /sandbox/analytics': ({ state, fields }) => void state.analytics.push(fields),
}
