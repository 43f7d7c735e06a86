import { askFrame, type Finder, type Point } from './in_page'
import type { Page } from './page'

type Text = string | RegExp

interface Filter {
  hasText?: Text
  has?: Locator
}

interface Role {
  name?: Text
  exact?: boolean
  checked?: boolean
  disabled?: boolean
}

/** Runs in the page, with what is found there. */
type Look<Given, Found> = (elements: HTMLElement[], given: Given, finder: Finder) => Found | Promise<Found>

const inQuotes = (text: string, exact = false) => `${JSON.stringify(text)}${exact ? 's' : 'i'}`
const asText = (text: Text, exact?: boolean) => (text instanceof RegExp ? String(text) : inQuotes(text, exact))

/** Runs in the page: where a finger meets an element that rests, and over which nothing lies. */
async function findPoint(
  [element]: HTMLElement[],
  { position, attempt }: { position?: Point; attempt: number },
  finder: Finder,
): Promise<Point> {
  const missing = await finder.checkElementStates(element!, ['stable', 'visible', 'enabled'], true)
  if (missing) throw new Error(`Not ready: ${JSON.stringify(missing)}`)
  const look = () => {
    const { left, top, right, bottom } = element!.getBoundingClientRect()
    const point = position
      ? { x: left + position.x, y: top + position.y }
      : {
          x: (Math.max(0, left) + Math.min(innerWidth, right)) / 2,
          y: (Math.max(0, top) + Math.min(innerHeight, bottom)) / 2,
        }
    return { point, met: finder.expectHitTarget(point, finder.retarget(element!, 'button-link')) }
  }
  if (look().met !== 'done') element!.scrollIntoView({ block: attempt % 2 ? 'end' : 'center', behavior: 'instant' })
  const { point, met } = look()
  if (met !== 'done') throw new Error(`Under ${met.hitTargetDescription}`)
  return point
}

/** Elements by Playwright's own selectors, and what somebody does with them. */
export class Locator {
  constructor(
    private readonly owner: Page,
    private readonly selector = '',
    /** The one that they are in. */
    private readonly frame?: string,
  ) {}

  locator = (selector: string, { hasText, has }: Filter = {}): Locator => {
    const parts = [this.selector, selector]
    if (hasText) parts.push(`internal:has-text=${asText(hasText)}`)
    if (has) parts.push(`internal:has=${JSON.stringify(has.selector)}`)
    return new Locator(this.owner, parts.filter(Boolean).join(' >> '), this.frame)
  }
  filter = (filter: Filter) => this.locator('', filter)
  getByText = (text: Text, { exact = false } = {}) => this.locator(`internal:text=${asText(text, exact)}`)
  getByLabel = (text: Text, { exact = false } = {}) => this.locator(`internal:label=${asText(text, exact)}`)
  getByTitle = (text: string) => this.locator(`internal:attr=[title=${inQuotes(text)}]`)
  getByRole = (role: string, { name, exact, ...states }: Role = {}) => {
    const attributes = Object.entries(states).map(([state, value]) => `[${state}=${value}]`)
    if (name) attributes.push(`[name=${asText(name, exact)}]`)
    return this.locator(`internal:role=${role}${attributes.join('')}`)
  }
  or = (other: Locator) => this.locator(`internal:or=${JSON.stringify(other.selector)}`)
  nth = (index: number) => this.locator(`nth=${index}`)
  first = () => this.nth(0)
  last = () => this.nth(-1)

  #look<Given, Found>(look: Look<Given, Found> | string, given?: Given): Promise<Found> {
    const elements = `finder.querySelectorAll(finder.parseSelector(${JSON.stringify(this.selector)}), document)`
    const job = `(${look})(${elements}, ${JSON.stringify(given)}, finder)`
    return this.owner.run(this.frame ? askFrame(this.frame, job) : job, 'tests')
  }

  /** As soon as it can be done. */
  #once<Given, Found>(look: Look<Given, Found> | string, given?: Given): Promise<Found> {
    return this.owner.until(this.selector, () => this.#look(look, given))
  }

  count = () => this.#look((all) => all.length)
  all = async () => Array.from({ length: await this.count() }, (_, index) => this.nth(index))
  allTextContents = () => this.#look((all) => all.map(({ textContent }) => textContent))
  evaluateAll = (job: Look<unknown, unknown>, given?: unknown) => this.#look(job, given)
  isVisible = () => this.#look(([one], _, finder) => !!one && finder.elementState(one, 'visible', true).matches)
  ariaSnapshot = () => this.#look(([one], _, finder) => finder.ariaSnapshot(one!, { mode: 'default' }))

  evaluate = (job: (element: HTMLElement, given: unknown) => unknown, given?: unknown) =>
    this.#once(`([one], given) => { if (one) return (${job})(one, given); throw new Error('Not there') }`, given)
  isDisabled = () => this.#once(([one], _, finder) => finder.elementState(one!, 'disabled', true).matches)
  textContent = () => this.#once(([one]) => one!.textContent)
  // biome-ignore lint/performance/useDomNodeTextContent: only what can be seen
  innerText = () => this.#once(([one]) => one!.innerText)
  inputValue = () => this.#once(([one], _, finder) => finder.retarget(one!, 'follow-label').value)
  getAttribute = (name: string) => this.#once(([one], name) => one!.getAttribute(name), name)
  boundingBox = () => this.#once(([one]) => one!.getBoundingClientRect().toJSON())
  /** WebKit has it under the same name. */
  scrollIntoViewIfNeeded = (): Promise<void> =>
    this.#once(([one]) => (one as unknown as Locator).scrollIntoViewIfNeeded())
  dispatchEvent = (type: string) => this.#once(([one], type, finder) => finder.dispatchEvent(one!, type), type)

  waitFor = ({ state = 'visible' } = {}) =>
    this.#once(([one], state, finder) => {
      const ofPresence = ['attached', 'detached'].includes(state)
      const isHere = !!one && (ofPresence || finder.elementState(one, 'visible', true).matches)
      if (isHere !== ['attached', 'visible'].includes(state)) throw new Error(`Not ${state}`)
    }, state)

  async tap({ position, trial }: { position?: Point; trial?: boolean } = {}): Promise<void> {
    const point = await this.owner.until(`To tap: ${this.selector}`, (attempt) =>
      this.#look(findPoint, { position, attempt }),
    )
    if (!trial) await this.owner.touchscreen.tap(point.x, point.y)
  }
  click = this.tap

  fill = (text: string) =>
    this.#once(([one], text, finder) => {
      if (!finder.elementState(one!, 'visible', true).matches) throw new Error('Not visible')
      const isDone = finder.fill(one!, text) === 'done'
      if (!isDone) document.execCommand(text ? 'insertText' : 'delete', false, text)
    }, text)

  async press(key: string): Promise<void> {
    await this.#once(([one]) => one!.focus())
    await this.owner.keyboard.press(key)
  }

  selectOption = (option: string | { index: number }) =>
    this.#once(
      ([one], option, finder) => {
        const chosen = finder.selectOptions(one!, [option])
        if (typeof chosen === 'string') throw new Error(chosen)
      },
      typeof option === 'string' ? { valueOrLabel: option } : option,
    )
}
