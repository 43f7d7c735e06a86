/** An expense ("ticket") as the server gives it and the file `tickets` keeps it. */
export interface Expense {
  /** "localId_" and milliseconds until the server has given one. */
  _id: string
  /** Not on the server yet, or changed since. */
  unsync?: boolean
}
