/*
 * Draws the list of reports from ready markup, then answers clicks: a row slides its report in,
 * and the menu's entry slides in the summary. Before each slide it filters the expenses of the
 * report and reads the list of reports again, though what appears is the markup in known. The
 * click listener is added after the lists and styles have loaded.
 */
import type { Expense } from '../src/core/records/expense'
import { openAccount } from './records'
import { slideIn } from './slide_in'
import { addStyles } from './styles'

/** The list of reports, one of them and its summary, without any framework; the markup is the app's. */
declare const known: { screen: string; styles: string[]; report: string; menu: string; summary: string }

const { list } = await openAccount()
const [tickets]: [Expense[], ...unknown[]] = await Promise.all([
  list<Expense>('tickets'),
  ...known.styles.map(addStyles),
])
const screen = document.querySelector('.global-content')!
screen.innerHTML = known.screen
const menu = document.querySelector<HTMLElement>('.js-context-menu')!
menu.innerHTML = known.menu
// slideIn makes this header the active one, so the menu's button has to be visible in it
// beforehand.
screen.querySelector('.ui-header[data-header="default"] [data-type="dots"]')!.classList.remove('display-n')

const places = ['-50% -100%', '-50% 20px']
/**
 * "forwards" holds the last frame; otherwise the menu would jump back when the animation ends.
 */
const moveMenu = (translate: string[], opacity: number[]) =>
  menu.animate({ translate, opacity }, { duration: 350, easing: 'cubic-bezier(0.3, 1.3, 0.6, 1)', fill: 'forwards' })
const dim = (isShown: boolean) => {
  const { classList } = document.querySelector('.overlay-context-menu')!
  for (const name of ['visibility-h', 'opacity-00']) classList.toggle(name, !isShown)
}

function openMenu(): void {
  menu.classList.add('top-0')
  menu.style.display = 'block'
  dim(true)
  moveMenu(places, [0, 1])
}

function closeMenu(): void {
  dim(false)
  // toReversed makes a copy, so places stays in order for the next opening. The inline display
  // goes at the end, or the menu could vanish before it has moved out.
  moveMenu(places.toReversed(), [1, 0]).onfinish = () => menu.removeAttribute('style')
}

let opened: string | undefined
document.addEventListener('click', async ({ target }) => {
  const tapped = (selector: string) => (target as Element).closest<HTMLElement>(selector)
  if (tapped('.js-show-context-menu')) return openMenu()
  const row = tapped('[data-ruta="report_detail"]')
  if (!row && !tapped('[data-ruta="reportSummary"]')) return
  // The summary's entry is no row, so it keeps the id of the report opened last.
  opened = row?.dataset.id ?? opened
  const expenses = tickets.filter(({ report_id }) => report_id === opened)
  if ((await list('reports')).length === 0 || expenses.length === 0) return
  // Started but not awaited yet, so that the menu closes while the summary comes in.
  const arrival = slideIn(row ? known.report : known.summary)
  if (!row) closeMenu()
  await arrival
})
