import { growWhenNear } from '../growing_list'
import { getLocalizedString } from '../localization'
import { escapeMarkup, renderTemplate } from '../templates'

/** Typing rests this long before the server is asked, in ms. */
const pause = 400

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

/** Fills a selector with options that come page by page, at first with all of them. */
export function offerPages<Item>(container: HTMLElement, source: PageSource<Item>): void {
  const input = container.querySelector<HTMLInputElement>('.js-search-for-options-async')!
  let timer: ReturnType<typeof setTimeout> | undefined
  input.addEventListener('input', () => {
    clearTimeout(timer)
    timer = setTimeout(() => search(container, input.value, source), pause)
  })
  search(container, '', source)
}

/** Each text has a list of its own: what still arrives for an earlier one is seen by nobody. */
function search<Item>(container: HTMLElement, text: string, source: PageSource<Item>): void {
  const area = container.querySelector<HTMLElement>('.js-async-options-container')!
  const list = area.querySelector('.js-async-options-list')!.cloneNode() as HTMLElement
  area.replaceChildren(list)
  let page = 0
  const say = (note: string) => {
    if (page === 0) list.innerHTML = `<p class="list-note">${escapeMarkup(note)}</p>`
  }
  growWhenNear(area, list, async () => {
    if (page === 0) list.replaceChildren()
    const { data = [], meta } = await source.searchFunction(text, page + 1).catch((error) => {
      say(getLocalizedString('lang-error-loading-data'))
      throw error
    })
    if (data.length === 0) say(source.noOptionsText)
    page += 1
    list.insertAdjacentHTML(
      'beforeend',
      data.map((item) => renderTemplate('selectOption', source.optionOf(item))).join(''),
    )
    return page < (meta?.last_page ?? 1)
  })
}
