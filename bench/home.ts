import type { Expense } from '../src/core/records/expense'
import { openAccount } from './records'
import { slideIn } from './slide_in'
import { addStyles } from './styles'

/**
 * The first screen of somebody who is logged in, without any framework: reads, decrypts and asks for what the app does.
 * The markup is what the app has drawn: written by hand it would take hardly longer, and had to follow the app's.
 */
declare const known: { screen: string; styles: string[]; rows: Record<string, string>; form: string }

const { entries, list } = await openAccount()
const json = async (path: string) => (await fetch(path)).json()

const [tickets]: [Expense[], ...unknown[]] = await Promise.all([
  list<Expense>('tickets'),
  ...known.styles.map(addStyles),
  list('reports'),
  list('categories'),
  list('entities'),
  json('lang/available_lang.json'),
  json(`lang/lang_${entries.get('current_lang')}.json`),
])

const months = new Map<string, Expense[]>()
for (const expense of tickets) {
  const month = (expense.date || expense.created_at || '').slice(0, 7)
  const others = months.get(month)
  if (others) others.push(expense)
  else months.set(month, [expense])
}

const screen = document.querySelector('.global-content')!
screen.innerHTML = known.screen
const rows = screen.querySelector('#list_of_tickets')!
const showMonth = (month: string) => {
  rows.innerHTML = known.rows[month]!
}

const carousel = screen.querySelector<HTMLElement>('.months')!
const slides = [...carousel.querySelectorAll<HTMLElement>('[data-from]')]
// The styles put the slides in their places, as long as no library does.
carousel.classList.remove('swiper-initialized')
for (const part of [...slides, slides[0]!.parentElement!]) part.removeAttribute('style')
slides[0]!.parentElement!.style.transitionDuration = '300ms'

/** The month that is chosen moves to the middle and is written large. */
function moveTo(chosen: HTMLElement): void {
  carousel.style.setProperty('--opened', String(slides.indexOf(chosen)))
  for (const slide of slides) {
    slide.classList.toggle('font-size-l', slide === chosen)
    slide.classList.toggle('font-size-m', slide !== chosen)
  }
}

showMonth([...months.keys()].sort().at(-1)!)
screen.addEventListener('click', ({ target }) => {
  const slide = (target as Element).closest<HTMLElement>('[data-from]')
  if (slide) {
    showMonth(slide.dataset.from!.slice(0, 7))
    moveTo(slide)
  }

  // The form shows the report that the expense is in.
  if ((target as Element).closest('.ticket-datos')) void list('reports').then(() => slideIn(known.form))
})
