/** Whether an event completes a tap: one touch gives one action, a scroll or a long press none. */
export function performClick(_eventType: string, _eventTimestamp: number): boolean {
  throw new Error('unbuilt')
}
