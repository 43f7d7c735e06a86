import { globalConfig } from '../core/config/global'
import { isDelegatedSession } from '../core/current_user'
import { log, logError, logEvent } from '../core/logging'
import { animate, header, miga, showHeaderTool } from '../ui/animations'
import { currentPage, hideActionBar, hideHeader, nextPage, part, resetPage } from '../ui/page'
import { renderTemplate } from '../ui/templates'
import { app_history } from './history'
import { closeMenus } from './layers'
import { type Screen, screenNamed } from './screens'
import { titleOf } from './title'

interface Change {
  template: string
  animation: string | undefined
  data: unknown
  back: boolean
}

/** How long a change of screen waits for the hook of the screen before it. */
const patience = 300

let lastChange: Promise<unknown> = Promise.resolve()
/** Changes asked for that have not begun. */
let waiting = 0
let onAsked: () => void = () => undefined

/**
 * Shows a screen: renders its template and moves page, header and title together. Resolves true when it is in
 * place. A change asked for during another one waits until the other screen stands.
 */
export function beforeLoadTemplate(
  template: string,
  animation: string | undefined,
  data: unknown,
  back = false,
): Promise<boolean> {
  waiting += 1
  onAsked()
  const shield = coverPages()
  const change = lastChange
    .then(() => {
      waiting -= 1
      return changeScreen({ template, animation, data, back }, shield)
    })
    .finally(() => shield.remove())
  lastChange = change.catch(() => undefined)
  return change
}

async function changeScreen(change: Change, shield: HTMLElement): Promise<boolean> {
  const { template, animation, data } = change
  const screen = screenNamed(template)
  log(template, 'main.beforeLoadTemplate', 'debug')
  logEvent('vistas', template, { vista: template, vista_anterior: globalConfig.templates.current })
  const markup = renderTemplate(template, data)
  const moves = Boolean(animation) && currentPage().childElementCount > 0
  if (screen.hides === 'bars') await Promise.all([hideHeader(), hideActionBar(template)])
  giveGround(moves ? nextPage() : currentPage(), screen.ground)
  const barGone = screen.hides === 'action bar' ? hideActionBar(template) : undefined
  closeMenus()
  markDelegatedHeader()

  if (animation && moves) await moveIn(markup, template, animation)
  else putInPlace(markup, template)
  shield.remove()
  await barGone
  await finishChange(change, screen)
  return true
}

/** A page was perhaps the camera's before. */
function giveGround(page: HTMLElement, ground: 'white' | 'black' = 'white'): void {
  page.classList.toggle('bg-color-w-0100', ground === 'white')
  page.classList.toggle('bg-color-b-0100', ground === 'black')
  page.classList.remove('bg-transparent')
}

/** Draws the screen beside the one on display and lets them change places. */
async function moveIn(markup: string, template: string, animation: string): Promise<void> {
  const { ux } = globalConfig
  const [current, next] = [currentPage(), nextPage()]
  ux.animating = true
  next.innerHTML = markup
  try {
    await Promise.all([
      header(headerOf(template), animation),
      miga(titleOf(current), titleOf(next), animation),
      animate(animation, current, next),
    ])
    resetPage(current, next)
  } catch (error) {
    logError(error, 'main.loadTemplate')
    resetPage(current, next)
    computeHeaders(template)
  }
}

/** The second tap of a hasty finger must neither ask for the screen again nor hit what slides in beneath it. */
function coverPages(): HTMLElement {
  const shield = document.createElement('div')
  shield.className = 'overlay'
  shield.style.background = 'none'
  part('.global-content').append(shield)
  return shield
}

const headerOf = (template: string): string => {
  const { header } = globalConfig.ux
  return header[template] ?? header.default ?? 'default:slide'
}

/** Replaces the screen on display; nothing moves. */
function putInPlace(markup: string, template: string): void {
  const page = currentPage()
  const mayHaveScrolled = template !== globalConfig.templates.current && page.childElementCount > 0
  page.innerHTML = markup
  if (mayHaveScrolled) page.scrollTop = 0
  computeHeaders(template)
}

function computeHeaders(template: string): void {
  const [name, , tool] = headerOf(template).split(':')
  for (const variant of document.querySelectorAll<HTMLElement>('.ui-header')) {
    const isWanted = variant.dataset.header === name
    variant.classList.toggle('active', isWanted)
    if (isWanted) showHeaderTool(variant, tool)
  }
  const title = titleOf(currentPage())
  if (title === undefined) return
  for (const slot of document.querySelectorAll('.miga-current')) slot.innerHTML = title
}

/** The header's colours say that somebody acts for somebody else. */
function markDelegatedHeader(): void {
  const delegated = isDelegatedSession()
  for (const variant of document.querySelectorAll('.ui-header')) variant.classList.toggle('delegate-header', delegated)
}

async function finishChange({ template, data, back }: Change, screen: Screen): Promise<void> {
  resetActionButton()
  try {
    await Promise.race([screen.afterRender?.(data), overdue()])
  } catch (error) {
    logError(error, 'main.loadTemplate')
  }
  app_history.backButton(back ? 'show' : 'hide')
  globalConfig.templates.current = template
  if (globalConfig.web) location.hash = template
  globalConfig.ux.animating = false
  goOnReading()
}

/**
 * The new screen takes the focus unless it has placed it itself; beneath a dialog or the menu it can't. Its title,
 * which stands in the header, is read aloud with it.
 */
function goOnReading(): void {
  const page = currentPage()
  const title = document.querySelector('.ui-header.active .miga-current')?.textContent
  page.ariaLabel = (titleOf(page) && title) || null
  if (!page.contains(document.activeElement)) page.focus({ preventScroll: true })
}

/** Resolves when another change has waited long enough: a hook may itself open the next screen and wait for it. */
async function overdue(): Promise<void> {
  if (waiting === 0) {
    await new Promise<void>((resolve) => {
      onAsked = resolve
    })
  }
  await new Promise((resolve) => setTimeout(resolve, patience))
}

/** The header's free button belongs to one screen at a time. */
function resetActionButton(): void {
  const button = document.querySelector<HTMLElement>('.ui-header [data-type="action"] > button')
  if (!button) return
  button.dataset.ruta = ''
  button.dataset.idExpense = ''
  button.dataset.idMovement = ''
  button.textContent = ''
}
