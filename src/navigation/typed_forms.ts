import { getLocalizedString } from '../ui/localization'
import { isLoaderShowing } from '../ui/page'
import { type EventRow, tap } from './events'
import { askBefore } from './feedback'
import { closeLayers } from './layers'

/** The forms of records; what filters hold is quickly chosen again. */
const forms = ':is([data-form$="_data"], [data-form$="_status"])'

let waiting: (() => unknown) | undefined

export const typedFormEvents: EventRow[] = [
  [forms, 'input', (form) => form.setAttribute('data-typed', '')],
  ['.js-leave-form', tap, () => leave(waiting)],
]

/** For what comes from outside the app and leads elsewhere: who has typed something is asked first whether it may go. */
export function leadAway(open: () => unknown): void {
  const isTyping = [...document.querySelectorAll('[data-typed]')].some((form) => form.checkVisibility())
  // What is being saved isn't lost.
  if (!isTyping || isLoaderShowing()) return void leave(open)
  waiting = open
  void askBefore(getLocalizedString('lang-warning'), getLocalizedString('lang-unsaved-entries'), {
    name: getLocalizedString('lang-continue'),
    event_class: 'js-leave-form',
    color: 'bg-c-3 color-w-0100',
  })
}

function leave(open?: () => unknown): void {
  waiting = undefined
  closeLayers()
  open?.()
}
