import { has } from 'lodash-es'
import { expenseModel } from '../../core/state_models'
import { datesOffered, initDatePicker, initTimePicker } from '../../navigation/pickers'
import { dayjs } from '../../ui/dates'
import { forceUserToSelectDate } from '../../ui/values/expense_dates'
import { readFromPicture } from '../form_values'
import type { ExpenseFormData } from './form_data'

const readDay = () => (readFromPicture('unread_date') ? undefined : readFromPicture('date')?.slice(0, 10))

/** Beside what has been read from a receipt, today would pass for its day. */
const isDayUnread = () =>
  !readDay() && (['amount', 'cif', 'business_name', 'ticket_num'] as const).some((field) => readFromPicture(field))

/** When it was: what the user has entered, else what is stored, else what was read from the receipt. */
function momentOf({ ticket }: Pick<ExpenseFormData, 'ticket'>): { date?: string; time?: string } {
  const [storedDay, storedTime] = ticket.date?.split(' ') ?? []
  const enteredTime = expenseModel.getData('time')
  const date = expenseModel.getData('date') || storedDay || readDay()
  const knownTime = enteredTime || storedTime || readFromPicture('hour')
  if (!has(ticket, 'date') && !date && !knownTime) return {}
  return { date, time: knownTime || dayjs().format('HH:mm') }
}

/**
 * East of the phone it may be tomorrow already: what was paid there keeps its day, also on a phone that has gone on to the
 * west, or hasn't heard yet where it is.
 */
const hasBegun = (day: string): boolean => day.slice(0, 10) <= dayjs.utc().add(14, 'hours').format('YYYY-MM-DD')

/** Puts the calendar and the clock on a form that has just been drawn. Tells whether the calendar has taken another day. */
export async function initDateAndTimePickers(form: HTMLElement, data: ExpenseFormData): Promise<boolean> {
  const { ticket, entity } = data
  const isForced = forceUserToSelectDate({
    ticket: { type_id: Number(ticket.type_id), local_path: ticket.local_path ?? '' },
  })
  const whenEmpty = (isToChoose: boolean) => ({ emptyOnLoad: isToChoose, shouldBeMandatoryIfEmpty: isToChoose })
  const { date, time } = momentOf(data)
  const isDayToChoose = isForced || (!date && isDayUnread())
  // A stored day stays, however long ago it was.
  const window = { maxMin: true, expenseTypeId: entity.id, hasBegun: date && hasBegun(date) ? date : undefined }
  const isOffered = Boolean(datesOffered(new Date(), date, { ...window, emptyOnLoad: true }).start)
  const [day, clock] = ['.datepicker', '.timepicker'].map((name) => form.querySelector<HTMLInputElement>(name))
  await Promise.all([
    day && initDatePicker(day, date, { ...window, ...whenEmpty(isDayToChoose), maxMin: isOffered || !ticket._id }),
    clock && initTimePicker(clock, time, whenEmpty(isForced)),
  ])
  return Boolean(date && day) && day?.value !== date?.slice(0, 10)
}
