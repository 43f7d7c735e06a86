/** Runs in the page: takes away what the oldest iPhones don't know yet (`oldestPhone` in package.json). */
export function forgetNews(): void {
  // biome-ignore lint/suspicious/noExplicitAny: the types know what is new
  const take = (from: any, ...names: string[]) => {
    for (const name of names) delete from?.[name]
  }
  take(AbortSignal, 'any')
  take(ArrayBuffer.prototype, 'transfer', 'transferToFixedLength')
  take(Blob.prototype, 'bytes')
  take(Document.prototype, 'startViewTransition', 'caretPositionFromPoint')
  take(Element.prototype, 'checkVisibility', 'setHTMLUnsafe', 'getHTML', 'moveBefore')
  take(Error, 'captureStackTrace')
  take(HTMLElement.prototype, 'showPopover', 'hidePopover', 'togglePopover', 'popover')
  take(Intl.Locale.prototype, 'getWeekInfo')
  take(Map, 'groupBy')
  take(Math, 'sumPrecise', 'f16round')
  take(Object, 'groupBy')
  const iterator = Object.getPrototypeOf(Object.getPrototypeOf([].values()))
  take(iterator, 'map', 'filter', 'take', 'drop', 'flatMap')
  take(iterator, 'reduce', 'toArray', 'forEach', 'some', 'every', 'find')
  take(Promise, 'withResolvers', 'try')
  take(ReadableStream, 'from')
  take(ReadableStream.prototype, 'values', Symbol.asyncIterator as never)
  take(RegExp, 'escape')
  take(Response.prototype, 'bytes')
  take(Set.prototype, 'union', 'intersection', 'difference', 'symmetricDifference')
  take(Set.prototype, 'isSubsetOf', 'isSupersetOf', 'isDisjointFrom')
  take(Uint8Array, 'fromBase64', 'fromHex')
  take(Uint8Array.prototype, 'toBase64', 'toHex', 'setFromBase64', 'setFromHex')
  take(URL, 'canParse', 'parse')
  take(window, 'Iterator', 'CloseWatcher', 'cookieStore', 'navigation', 'scheduler', 'Temporal', 'ToggleEvent')
}
