import './selector.css'
import { isTicked, tick } from '../check_mark'
import { loadPartialTemplate } from '../templates'
import { offerPages, type PageSource } from './option_pages'
import { searchRows } from './search_rows'
import { type ChosenOption, multipleSelectionAction, selectionAction } from './selection_actions'

const templateName = 'selectWithSearch'

/** What a selector offers; a disabled one is shown but can't be chosen. */
interface Selectable {
  id: number
  name?: string
  icon?: string
  note?: string
  /** What else the search finds it by. */
  alsoFoundBy?: string
  disabled?: boolean
}

type NameOf<Item> = (item: Item) => string

const rowsIn = (element: Element | null) => element?.querySelectorAll<HTMLElement>('.js-select-option') ?? []

/** A list with a search box, drawn into a container that the caller shows. A choice runs the action it names. */
export const selectorWithSearch = {
  /** `selectedOption` is a list of ids with `multiple`, else one id. */
  loadSelector<Item extends Selectable>(
    options: Item[],
    selectedOption: number | number[],
    noOptionsText: string,
    action: string,
    container: HTMLElement,
    entity: string | null = null,
    optionNameFtn?: NameOf<Item> | null,
    multiple = false,
  ): void {
    loadPartialTemplate(templateName, container, {
      options: options.map((item) => ({
        name: optionNameFtn ? optionNameFtn(item) : item.name,
        icon: item.icon,
        note: item.note,
        alsoFoundBy: item.alsoFoundBy,
        value: item.id,
        entity,
        disabled: item.disabled,
      })),
      selectedOption,
      noOptionsText,
      action,
      multiple,
      entity,
    })
  },

  /** The options come page by page from a search; one can be chosen. */
  loadAsyncSelector<Item extends Selectable>(
    selectedOption: number,
    noOptionsText: string,
    action: string,
    container: HTMLElement,
    entity: string | null = null,
    optionNameFtn: NameOf<Item> | null | undefined,
    searchFunction: PageSource<Item>['searchFunction'],
  ): void {
    loadPartialTemplate(templateName, container, { noOptionsText, action, entity, asyncMode: true })
    const optionOf = (item: Item) => ({
      name: optionNameFtn ? optionNameFtn(item) : item.name,
      value: item.id,
      entity,
      selectedOption,
    })
    offerPages(container, { searchFunction, optionOf, noOptionsText })
  },

  async selectOptionHandler(row: HTMLElement): Promise<void> {
    const list = row.parentElement
    const { action = '', multiple } = list?.dataset ?? {}
    if (multiple === 'true') tick(row, !isTicked(row))
    else if (!isTicked(row)) {
      const before = [...rowsIn(list)].find(isTicked)
      const mark = (chosen?: HTMLElement) => {
        for (const one of rowsIn(list)) tick(one, one === chosen)
      }
      mark(row)
      const { name = '', value = '', entity = '' } = row.dataset
      if ((await selectionAction(action, name, value, entity)) === false) mark(before)
    }
  },

  /** Hands over what is marked, whether the search shows it or not. */
  multipleSelectionHandler(button: HTMLElement): void {
    const { action = '', entity = '' } = button.dataset
    const options = [...rowsIn(button.parentElement)]
      .filter(isTicked)
      .map(({ dataset: { name = '', value = '' } }): ChosenOption => ({ name, value, entity }))
    multipleSelectionAction(action, options, entity)
  },

  searchForOptionsHandler(input: HTMLElement): void {
    const wordsOf = ({ dataset: { name = '', alsoFoundBy = '' } }: HTMLElement) => `${alsoFoundBy} ${name}`
    searchRows(rowsIn(input.closest('.selector')), (input as HTMLInputElement).value, wordsOf)
  },
}
