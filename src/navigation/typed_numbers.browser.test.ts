import { beforeAll, expect, test } from 'vitest'
import { userEvent } from 'vitest/browser'
import { addEvents, initialize } from './events'
import { typedNumberEvents } from './typed_numbers'

beforeAll(() => {
  addEvents(typedNumberEvents)
  initialize()
})

test.each([
  ['12,50', '12.50'],
  ['-12.50', '-12.50'],
  ['1.234,50', '1234.50'],
  ['1,234,567.8', '1234567.8'],
  ['1,234', '1234'],
  ['12.50,', '12.50'],
])('"%s", typed into a number field, is %s', async (typed, value) => {
  document.body.innerHTML = '<input type="number" step="any">'
  const field = document.querySelector('input')!
  await userEvent.click(field)
  await userEvent.keyboard(typed)
  field.blur()
  expect(field.value).toBe(value)
})
