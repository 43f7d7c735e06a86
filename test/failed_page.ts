import { addToFailures } from './failures'

addToFailures(async () => {
  // biome-ignore lint/performance/useDomNodeTextContent: only what can be seen
  const { innerText } = document.body
  const unanswered = await fetch('/unanswered', { signal: AbortSignal.timeout(5000) }).then(
    (answer) => answer.text(),
    String,
  )
  const { pending = [] } = await navigator.locks.query()
  return [
    `The page shows: ${innerText.replace(/\s+/g, ' ')}`,
    `Unanswered requests: ${unanswered}`,
    `Jobs that wait for others: ${JSON.stringify(pending.map(({ name }) => name))}`,
  ].join('\n')
})
