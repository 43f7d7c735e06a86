import './selector.css'
import { isTicked, tick } from '../check_mark'
import { loadPartialTemplate } from '../templates'
import { offerPages, type PageSource } from './option_pages'
import { searchRows } from './search_rows'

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

interface Question<Item extends Selectable> {
  /** The ids of what is chosen already. */
  chosen: number[]
  /** Stands there when there is nothing to choose. */
  noOptionsText?: string
  nameOf?: (item: Item) => string
  /** Takes what the user chooses. False, or its promise, when that has come to nothing. */
  choose(items: Item[]): unknown
}

/** What is done with the rows that are chosen in a selector. */
const answers = new WeakMap<Element, (rows: HTMLElement[]) => unknown>()

/** The template's data of the items, and the way back from their rows. */
function offerOf<Item extends Selectable>({ chosen, nameOf, choose }: Question<Item>) {
  const items = new Map<string, Item>()
  const optionOf = (item: Item) => {
    items.set(String(item.id), item)
    const { id, icon, note, alsoFoundBy, disabled } = item
    const name = nameOf ? nameOf(item) : item.name
    return { name, icon, note, alsoFoundBy, value: id, isChosen: chosen.includes(id), disabled }
  }
  const answer = (rows: HTMLElement[]) => choose(rows.map(({ dataset }) => items.get(dataset.value!)!))
  return { optionOf, answer }
}

const selectorIn = (container: HTMLElement) => container.querySelector('.selector')!
const answerOf = (control: HTMLElement) => answers.get(control.closest('.selector')!)
const rowsIn = (element: Element | null) => element?.querySelectorAll<HTMLElement>('.js-select-option') ?? []

/** A list with a search box, drawn into a container that the caller shows. */
export const selectorWithSearch = {
  loadSelector<Item extends Selectable>(
    container: HTMLElement,
    question: Question<Item> & { items: Item[]; multiple?: boolean },
  ): void {
    const { items, noOptionsText, multiple } = question
    const { optionOf, answer } = offerOf(question)
    loadPartialTemplate(templateName, container, { options: items.map(optionOf), noOptionsText, multiple })
    answers.set(selectorIn(container), answer)
  },

  /** The items come page by page from a search; one can be chosen. */
  loadAsyncSelector<Item extends Selectable>(
    container: HTMLElement,
    question: Question<Item> & Pick<PageSource<Item>, 'searchFunction'>,
  ): void {
    const { searchFunction, noOptionsText = '' } = question
    const { optionOf, answer } = offerOf(question)
    loadPartialTemplate(templateName, container, { asyncMode: true })
    answers.set(selectorIn(container), answer)
    offerPages(container, { searchFunction, optionOf, noOptionsText })
  },

  async selectOptionHandler(row: HTMLElement): Promise<void> {
    const list = row.parentElement
    if (list?.dataset.multiple === 'true') tick(row, !isTicked(row))
    else if (!isTicked(row)) {
      const before = [...rowsIn(list)].find(isTicked)
      const mark = (chosen?: HTMLElement) => {
        for (const one of rowsIn(list)) tick(one, one === chosen)
      }
      mark(row)
      if ((await answerOf(row)?.([row])) === false) mark(before)
    }
  },

  /** Hands over what is marked, whether the search shows it or not. */
  multipleSelectionHandler(button: HTMLElement): void {
    answerOf(button)?.([...rowsIn(button.parentElement)].filter(isTicked))
  },

  searchForOptionsHandler(input: HTMLElement): void {
    const wordsOf = ({ dataset: { name = '', alsoFoundBy = '' } }: HTMLElement) => `${alsoFoundBy} ${name}`
    searchRows(rowsIn(input.closest('.selector')), (input as HTMLInputElement).value, wordsOf)
  },
}
