import { sum } from 'lodash-es'

/** So many lie in the page at most. */
export const partsKept = 4

interface PartedRows {
  /** In each part. */
  size: number
  count(): number
  /** The markup of some rows, in one element. */
  draw(from: number, to: number): string
}

/**
 * Only a few parts of a long list lie in the page, those in sight and beside them: one of thousands moves like a short
 * one. What has gone leaves its height behind, so that nothing in sight moves.
 */
export class ListInParts {
  /** `above`: the heights of the parts before those that are drawn already. */
  constructor(
    private readonly area: HTMLElement,
    private readonly parts: HTMLElement,
    private readonly rows: PartedRows,
    public above: number[] = [],
  ) {
    // The room that is left for a part is as high as the part: the browser must not correct the scroll position.
    parts.style.overflowAnchor = 'none'
    area.addEventListener('scroll', this.drawAround)
  }

  /** From the first row on, with what the list holds now. */
  restart(): void {
    this.parts.replaceChildren()
    this.leaveRoom([])
    this.area.scrollTop = 0
    if (this.rows.count() > 0) this.drawPart(0, 'beforeend')
  }

  drawAround = (): void => {
    const { area, parts } = this
    if (!parts.isConnected) {
      area.removeEventListener('scroll', this.drawAround)
      return
    }
    const { scrollTop, clientHeight } = area
    const next = () => this.above.length + parts.childElementCount
    while (next() * this.rows.size < this.rows.count() && scrollTop + 3 * clientHeight > parts.offsetHeight) {
      this.drawPart(next(), 'beforeend')
      if (parts.childElementCount <= partsKept) continue
      const first = parts.firstElementChild as HTMLElement
      this.leaveRoom([...this.above, first.offsetHeight])
      first.remove()
    }
    while (this.above.length > 0 && area.scrollTop < sum(this.above) + clientHeight) {
      const room = this.above.at(-1)!
      this.drawPart(this.above.length - 1, 'afterbegin')
      this.leaveRoom(this.above.slice(0, -1))
      // The phone may have been turned since it was last seen.
      const grown = (parts.firstElementChild as HTMLElement).offsetHeight - room
      if (grown !== 0) area.scrollTop += grown
      if (parts.childElementCount > partsKept) parts.lastElementChild?.remove()
    }
  }

  private drawPart(part: number, where: InsertPosition): void {
    const { size, draw } = this.rows
    this.parts.insertAdjacentHTML(where, draw(part * size, (part + 1) * size))
  }

  private leaveRoom(above: number[]): void {
    this.above = above
    this.parts.style.paddingTop = `${sum(above)}px`
  }
}
