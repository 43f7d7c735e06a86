import type { Instance } from 'flatpickr/dist/types/instance'
import { beforeEach, expect, test } from 'vitest'
import { userEvent } from 'vitest/browser'
import { drawPage } from '../../test/page'
import { expenseModel } from '../core/state_models'
import { saveJSONInLocalStorage } from '../core/storage'
import { currentPage } from '../ui/page'
import { closeTopmostLayer } from './layers'
import { pickerSockets } from './picker_sockets'
import { datesOffered, initDatePicker, initTimePicker, timeOf } from './pickers'

const now = new Date(2025, 5, 15, 12, 30)
const day = (date?: Date) => date && `${date.getFullYear()}-${date.getMonth() + 1}-${date.getDate()}`

beforeEach(() => {
  saveJSONInLocalStorage({ settings: { settings: { app: { allow_future_dates_entities: [2] } } } }, 'current_user')
  pickerSockets.isDextanoActive.plug(() => false)
  expenseModel.resetData()
})

test.each([
  ['2020-12-31', { maxMin: true }, ['2025-6-15', '2021-1-1', '2025-6-15']],
  ['2021-01-01', { maxMin: true }, ['2021-1-1', '2021-1-1', '2025-6-15']],
  ['2025-06-15', { maxMin: true }, ['2025-6-15', '2021-1-1', '2025-6-15']],
  ['2025-06-16', { maxMin: true, expenseTypeId: 0 }, ['2025-6-15', '2021-1-1', '2025-6-15']],
  ['2025-06-16', { maxMin: true, expenseTypeId: 2 }, ['2025-6-16', '2021-1-1', undefined]],
  ['2025-06-16', { maxMin: true, emptyOnLoad: true }, [undefined, '2021-1-1', '2025-6-15']],
  ['1999-01-01 10:20', {}, ['1999-1-1', undefined, undefined]],
  ['tomorrow', {}, ['2025-6-15', undefined, undefined]],
  [null, {}, ['2025-6-15', undefined, undefined]],
])('%s with %j starts on, and offers from and until: %j', (date, options, expected) => {
  const { start, lowest, highest } = datesOffered(now, date, options)
  expect([day(start), day(lowest), day(highest)]).toEqual(expected)
})

test('with the extraction service receipts can be older', () => {
  pickerSockets.isDextanoActive.plug(() => true)
  expect(day(datesOffered(now, null, { maxMin: true }).lowest)).toBe('2002-1-1')
})

test.each([
  ['9:5', '09:05:00'],
  ['23:59:59', '23:59:00'],
  ['25:00', '12:30:00'],
  ['abc', '12:30:00'],
  [undefined, '12:30:00'],
])('the time %s starts at %s', (text, time) => {
  expect(timeOf(now, text).toTimeString().slice(0, 8)).toBe(time)
})

function show(markup: string): HTMLInputElement[] {
  drawPage()
  currentPage().innerHTML = markup
  return [...currentPage().querySelectorAll('input')]
}

/** The widget on an input, which is built when it first opens. */
function picker(input?: HTMLInputElement): Instance {
  const owner = input as unknown as { _flatpickr?: Instance; nextElementSibling: HTMLElement }
  if (!owner._flatpickr) {
    owner.nextElementSibling.click()
    closeTopmostLayer()
  }
  return owner._flatpickr!
}

test('what is picked goes into the state of the form, a cleared date back to its start', async () => {
  const [one, other] = show(`
    <input class="datepicker" data-state="expenseModel" name="date" />
    <input class="datepicker" data-state="expenseModel" name="until" />`)
  await initDatePicker('.datepicker', '2025-03-02')
  expect(expenseModel.getData()).toEqual({ date: '2025-03-02', until: '2025-03-02' })

  await userEvent.click(one?.nextElementSibling as Element)
  await userEvent.click(document.querySelector('.open .flatpickr-day:not(.selected, .prevMonthDay)') as Element)
  picker(other).clear()
  expect(expenseModel.getData()).toEqual({ date: '2025-03-01', until: '2025-03-02' })
})

test('an input that may be empty starts empty, asks for a value, and forgets a cleared one', async () => {
  const [input] = show('<input class="datepicker" data-state="expenseModel" name="date" />')
  await initDatePicker('.datepicker', null, { emptyOnLoad: true, shouldBeMandatoryIfEmpty: true, hasTime: true })
  expect(input?.classList).toContain('mandatory')
  expect(expenseModel.getData('date')).toBe('')
  picker(input).setDate('2025-03-02 10:20:00', true)
  expect(expenseModel.getData('date')).toBe('2025-03-02 10:20:00')
  picker(input).clear()
  expect(expenseModel.getData('date')).toBe('')
})

test('a stored date that may be empty can be cleared', async () => {
  const [input, mandatory] = show('<input class="datepicker" /><input class="datepicker mandatory" />')
  await initDatePicker('.datepicker', '2025-03-12', { emptyOnLoad: true })
  const shown = input?.nextElementSibling as HTMLInputElement
  await userEvent.click(shown)
  await userEvent.click(document.querySelector('.open .js-clear') as Element)
  expect([input?.value, shown.value, document.querySelector('.flatpickr-calendar.open')]).toEqual(['', '', null])
  await userEvent.click(mandatory?.nextElementSibling as Element)
  expect(document.querySelector('.open .js-clear')).toBeNull()
})

test('a calendar lies over the page, keeps the keys, and closes for who goes back', async () => {
  const [input] = show('<label>From <input class="datepicker" /></label>')
  await initDatePicker('.datepicker', '2025-03-12')
  const shown = input?.nextElementSibling as HTMLElement
  expect(closeTopmostLayer()).toBe(false)
  await userEvent.click(shown)
  const calendar = document.querySelector('.flatpickr-calendar.open')
  expect(document.activeElement).toHaveProperty('textContent', '12')
  expect(calendar?.ariaLabel).toBe('From')
  expect(closeTopmostLayer()).toBe(true)
  expect(picker(input).isOpen).toBe(false)
  await expect.poll(() => document.activeElement).toBe(shown)

  await userEvent.keyboard('{Enter}{ArrowDown}{Tab}')
  expect(document.activeElement).toBe(calendar)
  await userEvent.keyboard('{ArrowRight}{ArrowDown}{ArrowRight}{Enter}')
  expect(input?.value).toBe('2025-03-20')
  expect(picker(input).isOpen).toBe(false)
  await expect.poll(() => document.activeElement).toBe(shown)
})

test('a tap on the name of a date opens its calendar', async () => {
  const [input] = show('<label for="from">From</label><input id="from" class="datepicker" />')
  await initDatePicker('.datepicker', '2025-03-12')
  await userEvent.click(document.querySelector('label') as Element)
  expect(picker(input).isOpen).toBe(true)
})

test('a time is kept as it is chosen, and as it is typed', async () => {
  const [input] = show('<input class="timepicker" data-state="expenseModel" name="hour" />')
  await initTimePicker('.timepicker', '9:5')
  expect(expenseModel.getData('hour')).toBe('09:05:00')
  picker(input).setDate('10:20', true)
  expect(expenseModel.getData('hour')).toBe('10:20:00')

  await userEvent.click(input?.nextElementSibling as Element)
  const hour = document.querySelector('.open .flatpickr-hour') as HTMLInputElement
  await userEvent.fill(hour, '14')
  hour.blur()
  expect(expenseModel.getData('hour')).toBe('14:20:00')
})
