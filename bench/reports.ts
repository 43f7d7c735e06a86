import type { Expense } from '../src/core/records/expense'
import { openAccount } from './records'
import { slideIn } from './slide_in'
import { addStyles } from './styles'

/** The list of reports, one of them and its summary, without any framework; the markup is the app's. */
declare const known: { screen: string; styles: string[]; report: string; summary: string }

const { list } = await openAccount()
const [tickets]: [Expense[], ...unknown[]] = await Promise.all([list('tickets'), ...known.styles.map(addStyles)])
const screen = document.querySelector('.global-content')!
screen.innerHTML = known.screen

let opened: string | undefined
screen.addEventListener('click', async ({ target }) => {
  const tapped = (selector: string) => (target as Element).closest<HTMLElement>(selector)
  const row = tapped('[data-ruta="report_detail"]')
  if (!row && !tapped('.report-head')) return
  opened = row?.dataset.id ?? opened
  const expenses = tickets.filter(({ report_id }) => report_id === opened)
  if ((await list('reports')).length > 0 && expenses.length > 0) await slideIn(row ? known.report : known.summary)
})
