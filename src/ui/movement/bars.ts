import { settingsRepository } from '../../core/settings'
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

export function hideAnyShowingFooter(): void {
  for (const footer of document.querySelectorAll('[data-footer]')) footer.classList.add('display-n')
}

export function showFooter(name: string): void {
  if (name === 'new_report' && settingsRepository.getSettings('hide_new_report') === true) return
  document.querySelector(`[data-footer="${name}"]`)?.classList.remove('display-n')
}
