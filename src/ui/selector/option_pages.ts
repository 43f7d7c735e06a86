import { logError } from '../../core/logging'
import { getLocalizedString } from '../localization'
import { renderTemplate } from '../templates'

/** Typing rests this long before the server is asked, in ms. */
const pause = 400
/** After a failure the user's next scroll asks again, but not the one that the list causes by getting shorter, in ms. */
const restAfterFailure = 1000
/** So near the end of the list, in pixels, its next page is asked for. */
const nearEnd = 100

export interface Page<Item> {
  data?: Item[]
  meta?: { last_page?: number }
}

export interface PageSource<Item> {
  searchFunction: (searchTerm: string, page: number) => Promise<Page<Item>>
  /** The template's data of an item. */
  optionOf: (item: Item) => object
  noOptionsText: string
}

function line(text: string, ...classes: string[]): HTMLElement {
  const paragraph = document.createElement('p')
  paragraph.classList.add('selector-note', ...classes)
  paragraph.textContent = text
  return paragraph
}

/**
 * The options of a selector that come page by page. The newest question wins: an answer to an earlier text
 * is dropped, and a page that failed is asked for again.
 */
export class OptionPages<Item> {
  private searchTerm = ''
  private loadedPage = 0
  private lastPage = 1
  /** The number of the newest question. */
  private question = 0
  private isLoading = false
  private restsUntil = 0
  private timer?: ReturnType<typeof setTimeout>
  private readonly list: HTMLElement
  private readonly area: HTMLElement

  constructor(
    container: HTMLElement,
    private readonly source: PageSource<Item>,
  ) {
    this.list = container.querySelector('.js-async-options-list')!
    this.area = container.querySelector('.js-async-options-container')!
    const input = container.querySelector<HTMLInputElement>('.js-search-for-options-async')!
    input.addEventListener('input', () => {
      clearTimeout(this.timer)
      this.timer = setTimeout(() => this.search(input.value), pause)
    })
    this.area.addEventListener('scroll', () => this.loadMore())
  }

  search(searchTerm: string): Promise<void> {
    this.searchTerm = searchTerm
    this.loadedPage = 0
    return this.load(1)
  }

  private async load(page: number): Promise<void> {
    this.question += 1
    const { question } = this
    this.isLoading = true
    if (page === 1) this.list.replaceChildren()
    this.list.append(line(`${getLocalizedString('lang-loading')}...`, 'js-loading-more'))
    const answer = await this.source.searchFunction(this.searchTerm, page).catch((error) => {
      logError(error, 'selectorWithSearch.loadAsyncOptions')
    })
    if (question !== this.question) return
    this.isLoading = false
    if (!answer) this.restsUntil = Date.now() + restAfterFailure
    this.list.querySelector('.js-loading-more')?.remove()
    if (answer) this.show(answer, page)
    else if (page === 1) this.list.append(line(getLocalizedString('lang-error-loading-data')))
  }

  private show({ data = [], meta }: Page<Item>, page: number): void {
    this.loadedPage = page
    this.lastPage = meta?.last_page ?? 1
    const rows = data.map((item) => renderTemplate('selectOption', this.source.optionOf(item)))
    this.list.insertAdjacentHTML('beforeend', rows.join(''))
    if (page === 1 && data.length === 0) this.list.append(line(this.source.noOptionsText))
    this.loadMore()
  }

  /** Asks for the next page when the end of the list is near, or in sight from the start. */
  private loadMore(): void {
    if (this.isLoading || Date.now() < this.restsUntil) return
    const { scrollTop, clientHeight, scrollHeight } = this.area
    const isNearEnd = clientHeight > 0 && scrollTop + clientHeight >= scrollHeight - nearEnd
    if (isNearEnd && this.loadedPage < this.lastPage) this.load(this.loadedPage + 1)
  }
}
