import { sendReport } from './reporting'

let lines: string[] = []
const keys: Record<string, string> = {}
let user: string | undefined

/** Collects what happened before a failure, and reports it with the failure. */
export const crashReporter = {
  log(line: string): void {
    lines.push(line)
  },
  setCustomKey(key: string, value: string): void {
    keys[key] = value
  },
  setUserId(id: string): void {
    user = id
  },
  /** A failure that the app survives. */
  recordError(message: string): void {
    sendReport('crash-reports', { message, log: lines, keys, user })
    lines = []
  },
}
