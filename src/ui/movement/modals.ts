import { dialogScale } from '../../platform/device'
import { enterLayer, focusLayer, leaveLayer } from '../open_layers'
import { finish, move, reverse, type Tween } from './tween'

export type ModalAction = 'show' | 'hide' | 'show&hide'

const DURATION = 350
const DURATION_CENTER = 150
const DURATION_TOAST = 175
const TIME_BEFORE_HIDE = 2000

interface Placement {
  name: string
  x: string
  y: NonNullable<Tween['y']>
}

const top: Placement = { name: 'top-0', x: '-50%', y: ['-100%', 'calc(20px + env(safe-area-inset-top))'] }
const bottom: Placement = { name: 'bottom-0', x: '-50%', y: ['100%', 'calc(-20px - env(safe-area-inset-bottom))'] }
const center: Placement = { name: 'top-050', x: '-50%', y: ['-50%', '-50%'] }
const fullscreen: Placement = { name: 'full-screen-modal', x: '0%', y: ['0%', '0%'] }
const withBackdrop: Placement = { ...fullscreen, name: 'full-screen-with-backdrop' }
const placementNames = [top, center, bottom, fullscreen, withBackdrop].map(({ name }) => name)

/** A layer that holds dialogs or toasts. */
interface Layer {
  dimming: string
  /** The body attribute that says it is open. */
  mark: string
  /** Where it can stand; anywhere else means the top. */
  placements: Record<string, Placement | undefined>
}

const feedback: Layer = {
  dimming: 'mensajes',
  mark: 'data-feedback-modal',
  placements: { center, bottom, fullscreen, 'fullscreen-with-backdrop': withBackdrop },
}
const notification: Layer = { dimming: 'mensajes', mark: 'data-notification-modal', placements: { center, bottom } }
const menu: Layer = { dimming: 'context-menu', mark: 'data-context-menu', placements: { center, bottom } }
const terms: Layer = { dimming: 'pop-tyc-modal', mark: 'data-pop-tyc-modal', placements: { center, bottom } }

/** Counts what a modal was asked for, so that a toast's time ends only that toast. */
const turns = new WeakMap<HTMLElement, number>()

function takeTurn(modal: HTMLElement): number {
  const turn = (turns.get(modal) ?? 0) + 1
  turns.set(modal, turn)
  return turn
}

/** Whatever the modal still did ends at once: its content is the new one's already. */
function enter(layer: Layer, modal: HTMLElement, placement: Placement, duration: number, onStart?: () => void) {
  finish(modal)
  document.body.setAttribute(layer.mark, 'showing')
  return move(modal, {
    opacity: [0, 1],
    scale: [placement === center ? dialogScale : 1, 1],
    x: [placement.x, placement.x],
    y: placement.y,
    duration: placement === center ? DURATION_CENTER : duration,
    easing: 'easeOutBack',
    display: 'block',
    onStart: () => {
      modal.classList.remove(...placementNames)
      modal.classList.add(placement.name)
      onStart?.()
    },
  })
}

function show(layer: Layer, modal: HTMLElement, position = '', customClass = ''): Promise<void> {
  takeTurn(modal)
  enterLayer(modal, () => hide(layer, modal), layer.dimming)
  return enter(layer, modal, layer.placements[position] ?? top, DURATION, () => {
    modal.classList.add(...customClass.split(' ').filter(Boolean))
    focusLayer(modal)
  })
}

function hide(layer: Layer, modal: HTMLElement): Promise<void> {
  takeTurn(modal)
  leaveLayer(modal)
  document.body.removeAttribute(layer.mark)
  return reverse(modal, {
    onEnd: () => {
      modal.removeAttribute('style')
      modal.classList.remove(...placementNames)
    },
  })
}

/** A toast: it comes, is read aloud, and leaves by itself. A dialog whose place it takes is over. */
async function showAndHide(layer: Layer, modal: HTMLElement, position = '', time = TIME_BEFORE_HIDE): Promise<void> {
  const turn = takeTurn(modal)
  const placement = layer.placements[position] ?? top
  modal.role = 'alert'
  modal.inert = false
  leaveLayer(modal)
  await enter(layer, modal, placement === withBackdrop ? top : placement, DURATION_TOAST)
  await new Promise((resolve) => setTimeout(resolve, time))
  if (turns.get(modal) === turn) await hide(layer, modal)
}

/** How a modal comes and goes; false for an action that there isn't. */
const mover =
  (layer: Layer) =>
  (action: ModalAction, modal: HTMLElement, position?: string, time?: number, customClass?: string) => {
    if (action === 'show') return show(layer, modal, position, customClass)
    if (action === 'hide') return hide(layer, modal)
    if (action === 'show&hide') return showAndHide(layer, modal, position, time)
    return Promise.resolve(false)
  }

export const feedbackModal = mover(feedback)
export const notificationModal = mover(notification)
export const contextMenu = mover(menu)
export const popTycModal = mover(terms)
