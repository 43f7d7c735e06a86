/** How long work that nobody waits for may keep an old phone from its user, in ms. */
const longest = 8

/** Lets the page see to its user. Timers would come late where nobody looks at it, and others can wait for the work. */
export function breathe(): Promise<void> {
  return new Promise((resolve) => {
    const { port1, port2 } = new MessageChannel()
    port1.onmessage = () => {
      port1.close()
      resolve()
    }
    port2.postMessage(null)
  })
}

/** Does the same with thousands of items, as many at a time as an old phone has time for. */
export async function inSlices<Item, Result>(items: Item[], work: (item: Item) => Result): Promise<Result[]> {
  const results: Result[] = []
  let begun = performance.now()
  for (const item of items) {
    results.push(work(item))
    if (performance.now() - begun < longest) continue
    await breathe()
    begun = performance.now()
  }
  return results
}
