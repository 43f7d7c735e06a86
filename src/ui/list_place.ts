import { afterPaint } from './after_paint'

const listRow = '.row[data-id]'

/**
 * Where the user is on a screen, as a rule in a list: who comes back from a record finds it where they have left it, with
 * the focus. Each row is known by the id of its record.
 */
export class ListPlace {
  private list: unknown
  private id?: string
  private rowTop = 0
  private pageTop = 0
  /** How many rows have to be drawn at once next time: those that were. */
  rows = 0

  isIn = (list: unknown): boolean => this.list === list

  /** Another list begins at its top. */
  enter(list: unknown): void {
    if (!this.isIn(list)) this.begin(list)
  }

  begin(list?: unknown): void {
    Object.assign(this, { list, id: undefined, rowTop: 0, pageTop: 0, rows: 0 })
  }

  /** The row that the user turns to. */
  touch(id: string | undefined): void {
    this.id = id
  }

  /** Notes where things stand while their user can still see them. */
  note(page: HTMLElement): void {
    const row = this.rowIn(page)
    const { top, bottom } = page.getBoundingClientRect()
    this.rowTop = row?.getBoundingClientRect().top ?? 0
    // One that has been scrolled away is no longer what its user is at.
    if (this.rowTop < top || this.rowTop >= bottom) this.id = undefined
    this.pageTop = page.scrollTop
    this.rows = page.querySelectorAll(listRow).length
  }

  private rowIn(page: HTMLElement): HTMLElement | null {
    return this.id === undefined ? null : page.querySelector(`${listRow}[data-id="${CSS.escape(this.id)}"]`)
  }

  /**
   * Before the page can be seen, with all that is drawn laid out. A row that has left the list makes way for the next.
   */
  bringBack(page: HTMLElement): void {
    const row = this.rowIn(page)
    if (!row && this.pageTop === 0) return
    page.scrollTop = row ? page.scrollTop + row.getBoundingClientRect().top - this.rowTop : this.pageTop
    // The phone has been turned on its side meanwhile.
    if (row && row.getBoundingClientRect().top >= page.getBoundingClientRect().bottom)
      row.scrollIntoView({ block: 'nearest' })
    row?.focus({ preventScroll: true })
  }

  /** For a list that comes when its screen can be seen already. */
  bringBackLate(page: HTMLElement): void {
    page.classList.add('laid-out')
    this.bringBack(page)
    afterPaint('LIST_PLACE_ERROR', () => page.classList.remove('laid-out'))
  }
}
