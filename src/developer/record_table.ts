import { loadPartialTemplate, renderTemplate } from '../ui/templates'
import { type AnyRecord, cellOf, defaultSortCol, filterItems, pickColumns, renderRowDetail, sortItems } from './records'
import { showMoreButton } from './show_more'

const MAX_DETAIL_ROWS = 50

/** The records of a list as rows that can be sorted, searched and opened. */
export class RecordTable {
  private readonly columns: string[]
  private sortCol?: string
  private sortAsc = false
  private searchQuery = ''
  /** What the search has left, sorted; the rows show the first of them. */
  private matching: AnyRecord[] = []
  private visibleRows = MAX_DETAIL_ROWS

  constructor(
    private readonly body: HTMLElement,
    private readonly items: AnyRecord[],
  ) {
    this.columns = pickColumns(items)
    this.sortCol = defaultSortCol(this.columns)
    loadPartialTemplate('developer_records', body, { columns: this.columns, total: items.length })
    if (this.columns.length === 0) return
    this.applyFilterAndSort()
    body.addEventListener('click', ({ target }) => this.tapped(target as Element))
    this.part('#dev-search').addEventListener('input', ({ target }) => this.search((target as HTMLInputElement).value))
  }

  private readonly part = (selector: string) => this.body.querySelector(selector) as HTMLElement

  private tapped(target: Element): void {
    const column = target.closest<HTMLElement>('[data-dev-sort]')?.dataset.devSort
    const row = target.closest<HTMLElement>('[data-dev-row]')
    if (column !== undefined) this.sortBy(column)
    else if (row) this.toggleDetail(row)
    else if (target.closest('#dev-show-more')) this.showMore()
  }

  private sortBy(column: string): void {
    this.sortAsc = column === this.sortCol ? !this.sortAsc : true
    this.sortCol = column
    this.applyFilterAndSort()
  }

  private search(query: string): void {
    this.searchQuery = query
    this.visibleRows = MAX_DETAIL_ROWS
    this.applyFilterAndSort()
  }

  private applyFilterAndSort(): void {
    const found = filterItems(this.items, this.searchQuery)
    this.matching = this.sortCol === undefined ? found : sortItems(found, this.sortCol, this.sortAsc)
    for (const header of this.body.querySelectorAll<HTMLElement>('[data-dev-sort]')) {
      const isSorted = header.dataset.devSort === this.sortCol
      header.ariaSort = isSorted ? (this.sortAsc ? 'ascending' : 'descending') : null
    }
    this.part('tbody').replaceChildren()
    this.addRows(0)
  }

  private showMore(): void {
    const shown = this.visibleRows
    this.visibleRows += MAX_DETAIL_ROWS
    this.addRows(shown)
  }

  private addRows(from: number): void {
    const added = this.matching.slice(from, this.visibleRows)
    const rows = added.map((item, position) => ({
      index: from + position,
      cells: this.columns.map((column) => cellOf(item?.[column])),
    }))
    this.part('tbody').insertAdjacentHTML('beforeend', renderTemplate('developer_rows', { rows }))

    const [matching, shown] = [this.matching.length, from + added.length]
    const found = this.searchQuery ? `${matching} of ${this.items.length}` : matching
    this.part('#dev-file-status').textContent =
      `${found} registros (mostrando ${shown}) · tap row to expand · tap header to sort`
    showMoreButton(this.body, matching - shown, 'rows')
  }

  private toggleDetail(row: HTMLElement): void {
    const isOpen = row.classList.toggle('dm-open')
    row.querySelector('button')!.ariaExpanded = String(isOpen)
    if (!isOpen) {
      row.nextElementSibling?.remove()
      return
    }
    const index = Number(row.dataset.devRow)
    const fields = renderRowDetail(this.matching[index] ?? {})
    row.insertAdjacentHTML('afterend', renderTemplate('developer_row_detail', { index, fields }))
  }
}
