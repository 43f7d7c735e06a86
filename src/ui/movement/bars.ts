import { loadPartialTemplate } from '../templates'
import { move } from './tween'

const DURATION_ACTION_BAR = 150

/** Slides the header bar into view or out of it. */
export function animateHeader(header: HTMLElement, action: 'show' | 'hide'): Promise<void> {
  return action === 'show' ? enter(header, '-100%') : leave(header, '-100%')
}

/** The same for the action bar; it comes in with the named block. */
export function animateActionBar(bar: HTMLElement, action: 'show' | 'hide', footer = 'none'): Promise<void> {
  if (action === 'hide') return leave(bar, '100%')
  return enter(bar, '100%', () => {
    hideAnyShowingFooter()
    showFooter(footer)
  })
}

function enter(bar: HTMLElement, from: string, onStart?: () => void): Promise<void> {
  return move(bar, {
    y: [from, '0%'],
    duration: DURATION_ACTION_BAR,
    easing: 'easeOutCubic',
    display: 'block',
    onStart,
    onEnd: () => {
      bar.classList.remove('notvisible')
      bar.removeAttribute('style')
    },
  })
}

function leave(bar: HTMLElement, to: string): Promise<void> {
  return move(bar, {
    y: ['0%', to],
    duration: DURATION_ACTION_BAR,
    easing: 'easeOutCubic',
    onEnd: () => {
      bar.classList.add('notvisible')
      bar.removeAttribute('style')
    },
  })
}

/** A block of the action bar. The template of its name draws it when it is first asked for; then it stays. */
export function footerBlock(name: string): HTMLElement {
  const known = document.querySelector<HTMLElement>(`[data-footer="${name}"]`)
  if (known) return known
  const block = document.createElement('div')
  block.className = 'display-n'
  block.dataset.footer = name
  loadPartialTemplate(name, block, {})
  document.querySelector('.action-area')!.append(block)
  return block
}

export function hideAnyShowingFooter(): void {
  for (const footer of document.querySelectorAll('[data-footer]')) footer.classList.add('display-n')
}

export const showFooter = (name: string): void => footerBlock(name).classList.remove('display-n')
