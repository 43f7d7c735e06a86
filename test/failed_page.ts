import { addToFailures } from './failures'

addToFailures(async () => {
  // biome-ignore lint/performance/useDomNodeTextContent: only what can be seen
  const shown = `The page shows: ${document.body.innerText.replace(/\s+/g, ' ')}`
  const { pending = [] } = await navigator.locks.query()
  return pending.length > 0 ? `${shown}\nIt waits for its turn: ${pending.map(({ name }) => name).join(', ')}` : shown
})
