import { currentPage } from '../ui/page'

/** The form of the expense on the screen, of whichever kind it is. */
export const expenseForm = (): HTMLElement | null =>
  currentPage().querySelector<HTMLElement>('[data-form="ticket_data"]')
