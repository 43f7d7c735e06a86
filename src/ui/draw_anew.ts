import { afterPaint } from './after_paint'
import { isShown } from './page'

interface Row {
  id: string | undefined
  top: number
}

// biome-ignore lint/plugin: where this is unknown, all that is shown is drawn
const isDrawn = (row: Element) => row.checkVisibility?.({ contentVisibilityAuto: true }) ?? isShown(row)

/** Those that its user sees now. What is not drawn isn't asked where it lies: the browser would lay it out for that. */
function rowsInSight(page: HTMLElement): Row[] {
  const { top, bottom } = page.getBoundingClientRect()
  return [...page.querySelectorAll<HTMLElement>('.row[data-id]')]
    .filter(isDrawn)
    .map((row) => ({ id: row.dataset.id, top: row.getBoundingClientRect().top }))
    .filter((row) => row.top >= top && row.top < bottom)
}

/**
 * Draws the same screen again, with what has changed: its user goes on where they are, with the same row. All is laid out
 * for that, since rows out of sight are only as high as they are guessed to be: with large text, much too low.
 */
export function drawAnew(page: HTMLElement, draw: (page: HTMLElement) => void): void {
  const focused = page.querySelector<HTMLElement>('.row:focus')?.dataset.id
  const before = page.scrollTop > 0 ? rowsInSight(page) : []
  page.classList.toggle('laid-out', before.length > 0)
  draw(page)
  const find = (id?: string) => id && page.querySelector<HTMLElement>(`.row[data-id="${CSS.escape(id)}"]`)
  for (const { id, top } of before) {
    const row = find(id)
    if (!row) continue
    page.scrollTop += row.getBoundingClientRect().top - top
    break
  }
  const row = find(focused)
  if (row) row.focus({ preventScroll: true })
  afterPaint('DRAW_ANEW_ERROR', () => page.classList.remove('laid-out'))
}
