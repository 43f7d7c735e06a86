/** More rows than a phone shows. */
const screenful = 20

/**
 * Where the user is in a long list that is drawn bit by bit: who comes back from a record finds it where they have left
 * it, with the focus.
 */
export class ListPlace {
  private list: unknown
  private id?: string
  private rowTop = 0
  private pageTop = 0
  /** How many rows have to be drawn at once next time: those that were, or as far as the user has got. */
  rows = 0

  /** `selector` finds the rows; each is known by its "data-id". */
  constructor(private readonly selector: string) {}

  isIn = (list: unknown): boolean => this.list === list

  /** Another list begins at its top. */
  enter(list: unknown): void {
    if (!this.isIn(list)) Object.assign(this, { list, id: undefined, rows: 0 })
  }

  /** Notes from now on which row is touched last, and at which height. */
  watch(container: HTMLElement, page: HTMLElement): void {
    const note = ({ type, target, pointerType }: Event & { pointerType?: string }) => {
      const row = (target as Element).closest<HTMLElement>(this.selector)
      // A finger was noted when it touched; by its click, the next screen may be there.
      if (!row || (type === 'click' && pointerType)) return
      this.id = row.dataset.id
      this.rowTop = row.getBoundingClientRect().top
      this.pageTop = page.scrollTop
      const position = [...container.querySelectorAll(this.selector)].indexOf(row)
      this.rows = Math.max(this.rows, position + screenful)
    }
    // A screen reader clicks without a pointer.
    for (const event of ['pointerdown', 'keydown', 'click']) container.addEventListener(event, note)
  }

  /**
   * Before the page can be seen. All that is drawn is laid out at once: while the page moves in, that would make it
   * stumble, and parts out of sight are only as high as they are guessed to be. A row that has left the list makes way
   * for the next.
   */
  bringBack(page: HTMLElement): void {
    page.classList.add('laid-out')
    if (this.id === undefined) return
    const row = page.querySelector<HTMLElement>(`${this.selector}[data-id="${CSS.escape(this.id)}"]`)
    page.scrollTop = row ? page.scrollTop + row.getBoundingClientRect().top - this.rowTop : this.pageTop
    // The phone has been turned on its side meanwhile.
    if (row && row.getBoundingClientRect().top >= page.getBoundingClientRect().bottom)
      row.scrollIntoView({ block: 'nearest' })
    row?.focus({ preventScroll: true })
  }
}
