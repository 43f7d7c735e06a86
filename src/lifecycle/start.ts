/** From loaded code to the first screen. */
export function start(): void {
  throw new Error('unbuilt')
}
