let last: Promise<unknown> = Promise.resolve()

/**
 * All forms of expenses share one state. One that its user has given up on the way is done with it before the next begins,
 * which would show, and save, what belongs to the other.
 */
export function inFormTurn<Data>(load: () => Promise<Data>): Promise<Data> {
  const data = last.then(load)
  last = data.catch(() => undefined)
  return data
}
