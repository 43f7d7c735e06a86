import { globalConfig } from '../core/config/global'
import { getLocalizedString } from '../ui/localization'
import { openLayers } from '../ui/open_layers'
import { isLoaderShowing } from '../ui/page'
import { type EventRow, tap } from './events'
import { askBefore } from './feedback'
import { closeLayers, closeTopmostLayer } from './layers'
import { isFeedbackShowing } from './modals'
import { isSecondPaneShowing } from './panels'

/** The forms of records; what filters hold is quickly chosen again. */
const forms = ':is([data-form$="_data"], [data-form$="_status"])'
const places = ':is(.current, [data-page-in-page] .page-in-page, [data-feedback-modal] .mensaje)'

let waiting: (() => unknown) | undefined

export const typedFormEvents: EventRow[] = [
  [forms, 'input', (form) => form.setAttribute('data-typed', '')],
  ['.js-leave-form', tap, () => leave(waiting)],
]

/** The saves under way, with their forms. */
const atWork = new Map<Promise<unknown>, HTMLElement>()

/** Those whose form is still on the page: who has gone back without waiting has none to return to if the save fails. */
const savesInSight = () => [...atWork].filter(([, form]) => form.isConnected).map(([save]) => save)

/** Leads nobody away from a form before its save is over: when that fails, what they have entered is still there. */
export async function keepForm(form: HTMLElement, save: Promise<unknown>): Promise<void> {
  atWork.set(save, form)
  try {
    await save
  } finally {
    atWork.delete(save)
  }
}

/** Forms whose user may still be asked something before they are saved. */
const underCheck = new Set<HTMLElement>()

/** The same for what comes before a save: its questions need the form, so nobody goes back from it meanwhile. */
export async function checkForm(form: HTMLElement, checks: Promise<unknown>): Promise<void> {
  underCheck.add(form)
  try {
    await keepForm(form, checks)
  } finally {
    underCheck.delete(form)
  }
}

/** Once the saves are over, and the user has read why one has failed: a question would take that dialog's place. */
async function saved(): Promise<void> {
  await Promise.allSettled(savesInSight())
  while (isTypedIn(document) && isFeedbackShowing()) await new Promise((resolve) => setTimeout(resolve, 200))
}

/** The server has what was typed: nobody has to be asked before the form goes. */
export const noteSaved = (form: HTMLElement): void => form.removeAttribute('data-typed')

const isTypedIn = (place: ParentNode) => place.querySelector(`${places} [data-typed]`) !== null

/**
 * For who goes back: closes what lies on top, and asks first when that is a sheet with something typed. False when
 * nothing lies over the page.
 */
export function stepBack(): boolean {
  const top = openLayers().at(-1)?.element
  const isSheet = top?.matches('.page-in-page') ?? false
  // What is being saved there closes by itself.
  if (isSheet && savesInSight().length > 0) return true
  if (!top && [...underCheck].some(({ isConnected }) => isConnected)) return true
  if (!top || !isSheet || isSecondPaneShowing() || !isTypedIn(top)) return closeTopmostLayer()
  leadAway(() => undefined)
  return true
}

/** For what comes from outside the app and leads elsewhere: who has typed something is asked first whether it may go. */
export function leadAway(open: () => unknown): void {
  if (savesInSight().length > 0) return void saved().then(() => leadAway(open))
  // What is on its way to the server, or leaves by itself, isn't lost.
  if (!isTypedIn(document) || isLoaderShowing() || globalConfig.ux.animating) return void leave(open)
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
