/** The events of a tap, and those that act on the first touch. */
export const clickEvent = 'click touchstart touchmove touchend touchcancel'
export const clickSingleEvent = 'click touchstart'

/** Kinds of event rows: each taps's handler runs once a touch, behind the tap filter. */
export const tap = { events: clickEvent, filtered: true, cancels: true }
/** As `tap`, but the browser's own answer to the event is kept. */
export const openTap = { events: clickEvent, filtered: true, cancels: false }
/** Typing: every key on iOS, every change of the text elsewhere. */
export const typing = 'typing'

export type EventHandler = (element: HTMLElement, event: JQuery.TriggeredEvent) => unknown
export type EventRow = [selector: string, on: typeof tap | string, handler: EventHandler]

/**
 * Gestures, keys and changes of every screen, bound once on the document. Rows run in the order of their
 * registration, after the elements with a route. A handler that returns false stops the event.
 */
export function addEvents(_rows: EventRow[]): void {
  throw new Error('unbuilt')
}

/** Handlers that a single-choice list calls by the name in its items' "data-additional-event" or "data-callback". */
export function addChoiceHandlers(_handlers: Record<string, (item: HTMLElement) => unknown>): void {
  throw new Error('unbuilt')
}

/** Binds everything to the document; once per run. */
export function initialize(): void {
  throw new Error('unbuilt')
}
