/** Runs work when the page has nothing better to do, at the latest after `timeout`. An iPhone's browser can't tell. */
export function whenIdle(work: () => unknown, timeout?: number): void {
  if (typeof requestIdleCallback === 'function') requestIdleCallback(() => work(), { timeout })
  else setTimeout(work, 2000)
}
