import type { Expense } from '../src/core/records/expense'
import { openAccount } from './records'
import { slideIn } from './slide_in'
import { addStyles } from './styles'

/** The list of reports and the screen that a tap opens, without any framework; the markup is the app's. */
declare const known: { screen: string; styles: string[]; report: string }

const { list } = await openAccount()
const [tickets]: [Expense[], ...unknown[]] = await Promise.all([list('tickets'), ...known.styles.map(addStyles)])
const screen = document.querySelector('.global-content')!
screen.innerHTML = known.screen
screen.addEventListener('click', async ({ target }) => {
  const id = (target as Element).closest<HTMLElement>('[data-ruta="report_detail"]')?.dataset.id
  const expenses = tickets.filter(({ report_id }) => report_id === id)
  if ((await list('reports')).length > 0 && expenses.length > 0) await slideIn(known.report)
})
