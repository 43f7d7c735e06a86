import { controller, modules } from '../core/registry'
import { app_history } from '../navigation/history'

/** The form that the picture is taken for; a company card's expense gets its form after the picture. */
const openForm = () =>
  modules.expenseController.comesFromAnZelCardExpense()
    ? undefined
    : app_history.history.findLast(({ name }) => name === 'newTicket' || name === 'detail')

export const hasForm = (): boolean => openForm() !== undefined

/** Opens it again with what its user has entered. */
export async function returnToForm(): Promise<void> {
  const form = openForm()
  if (!form) return
  const [, id, activeSlide] = form.params as [string, string, string?]
  if (form.name === 'newTicket') await controller.newTicket('slideV:down', id, true)
  else await controller.detail('slideV:down', id, activeSlide, true, true)
}
