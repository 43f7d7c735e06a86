/** What the service adds to the words that receipts of a language use. */
export interface Dictionary {
  total?: string[]
  date?: string[]
  tax?: string[]
  number?: string[]
}
