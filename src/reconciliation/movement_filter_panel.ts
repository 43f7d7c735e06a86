import { pickBy } from 'lodash-es'
import { controller } from '../core/registry'
import { addPanelActions } from '../navigation/panel_buttons'
import { initDatePicker } from '../navigation/pickers'
import { dayjs } from '../ui/dates'
import { part } from '../ui/page'
import { loadPartialTemplate } from '../ui/templates'
import { plainNumber } from '../ui/values/typed_number'
import { type MovementFilter, statuses } from './movement_filter'

/** The list whose filter the form has begun with. */
let drawnFor: object | undefined

/** Puts the form into the sheet, unless it is there with what the user has already entered. */
export async function fillPanel(list: { filter: MovementFilter }): Promise<void> {
  const panel = part('.page-in-page')
  if (drawnFor === list && panel.querySelector('[data-form="conciliation_filters"]')) return
  drawnFor = list
  const { filter } = list
  loadPartialTemplate('conciliationMovementsFilters', panel, { ...filter, statuses })
  await Promise.all([
    initDatePicker('.datepicker-from', filter.date_from ?? dayjs().subtract(1, 'year').format('YYYY-MM-DD')),
    initDatePicker('.datepicker-to', filter.date_to),
  ])
}

addPanelActions({
  apply: {
    conciliationMovementsFilters(button) {
      void controller.conciliationMovements(undefined, { filter: readFilter(button.closest('.pip')!) })
    },
  },
})

function readFilter(form: Element): MovementFilter {
  const text = (name: string) => form.querySelector<HTMLInputElement>(`[name="${name}"]`)!.value.trim()
  const number = (name: string) => Number.parseFloat(plainNumber(text(name)))
  const chosen = form.querySelector<HTMLElement>('[role="radio"][aria-checked="true"]')?.dataset.id
  const lastDay = text('date_to')
  const filter = {
    description: text('description'),
    date_from: text('date_from'),
    // The filter is kept for days: an end that is today's has to stay today's.
    date_to: lastDay === dayjs().format('YYYY-MM-DD') ? '' : lastDay,
    amount_from: number('amount_from'),
    amount_to: number('amount_to'),
    status: Number(chosen),
  }
  return pickBy(filter, (value) => value !== '' && !Number.isNaN(value))
}
