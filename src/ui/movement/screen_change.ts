import { resetMiga } from '../page'
import { partsOf } from './direction'
import { showHeaderTool } from './header_tool'
import { move, type Tween } from './tween'

export const DURATION_PAGE = 250
export const DURATION_HEADER = 250
export const DURATION_MIGA = 250

const timing = (duration: number): Tween => ({ duration, easing: 'easeOutQuint' })

/** Where the old content goes and the new one comes from. */
const offsets = (forwards: boolean): [out: string, into: string] => (forwards ? ['-100%', '100%'] : ['100%', '-100%'])

/** Moves one page out and the next one in; kinds without a movement change at once. */
export async function animate(animation: string, current: HTMLElement, next: HTMLElement): Promise<void> {
  const { kind, direction } = partsOf(animation)
  if (kind !== 'slide' && kind !== 'slideV') return
  const axis = kind === 'slide' ? 'x' : 'y'
  const [out, into] = offsets(direction === (axis === 'x' ? 'right' : 'up'))
  await Promise.all([
    move(current, { ...timing(DURATION_PAGE), [axis]: ['0%', out] }),
    move(next, { ...timing(DURATION_PAGE), [axis]: [into, '0%'], display: 'block' }),
  ])
}

/** Changes the header's variant and tool, as "variant:animation:tool" says; false when the variant stays. */
export async function header(specification: string, animation: string): Promise<boolean> {
  const [name, motion, tool] = specification.split(':')
  const current = document.querySelector<HTMLElement>('.ui-header.active')
  const next = document.querySelector<HTMLElement>(`.ui-header[data-header="${name}"]`)
  if (!current || !next) return false
  if (current === next && motion !== 'none') {
    showHeaderTool(next, tool, true)
    return false
  }
  showHeaderTool(next, tool)
  const forwards = partsOf(animation).direction === 'right'
  const [out, into] = motion === 'none' && forwards ? ['0%', '0%'] : offsets(forwards)
  next.style.display = 'flex'
  await Promise.all([
    move(current, { ...timing(DURATION_HEADER), x: ['0%', out], opacity: [1, 0] }),
    move(next, { ...timing(DURATION_HEADER), x: [into, '0%'], opacity: [0.1, 1] }),
  ])
  for (const variant of [current, next]) variant.removeAttribute('style')
  current.classList.remove('active')
  next.classList.add('active')
  return true
}

/**
 * A title lies in each variant, but the user sees only the one that stands and the one that comes. One that has left can
 * keep an empty "style"; movements that nobody sees would occupy the page for every frame.
 */
const titlesSeen = (role: string) =>
  document.querySelectorAll<HTMLElement>(`.ui-header:is(.active, [style*="display"]) > .header-tools-c > .${role}`)

/** Slides the old title out and the new one in; a screen without a title keeps the old one. */
export async function miga(outgoing: string | undefined, incoming: string | undefined, animation: string) {
  const [current, next] = [titlesSeen('miga-current'), titlesSeen('miga-next')]
  const title = outgoing ?? document.querySelector('.ui-header.active .miga-current')?.innerHTML ?? ''
  for (const slot of current) slot.innerHTML = title
  for (const slot of next) slot.innerHTML = incoming ?? title
  const [out, into] = offsets(partsOf(animation).direction === 'right')
  await Promise.all([
    move(current, { ...timing(DURATION_MIGA), x: ['0%', out], opacity: [1, 0] }),
    move(next, { ...timing(DURATION_MIGA), x: [into, '0%'], opacity: [0.1, 1], display: 'block' }),
  ])
  resetMiga(current, next)
  return true
}
