/*
 * Checks that a moment kept as one text can be split into a day and an hour for editing and joined
 * again without loss, even where the text is no real date.
 */
import { expect, test } from 'vitest'
import { joinMoment, splitMoment } from './dynamic_lines'

const columns = ['name', 'time', 'date']

test.each([
  ['2024-03-01 10:30', '2024-03-01', '10:30'],
  ['1 March 9:05 h', '1 March', '9:05 h'],
  ['2024-03-01 morning', '2024-03-01', 'morning'],
  ['01.03.2024', '01.03.2024', ''],
  ['1 March', '1 March', ''],
  ['10:30', '', '10:30'],
  ['', '', ''],
])('a line of "%s" opens with its day and its hour apart, and is kept as it was', (text, date, time) => {
  const line = { name: 'Ana', date: text }
  const opened = splitMoment(line, columns)
  expect(opened).toEqual({ name: 'Ana', date, time })
  expect(joinMoment(opened, columns)).toEqual(line)
})

test('one of the two columns alone holds the whole text, and a line without them stays as it is', () => {
  // Without its partner a column takes the text unsplit, and joining still stores it under "date",
  // even when only "time" exists.
  expect(splitMoment({ date: '2024-03-01 10:30' }, ['date'])).toEqual({ date: '2024-03-01 10:30' })
  expect(joinMoment({ time: '10:30' }, ['time'])).toEqual({ date: '10:30' })
  expect(splitMoment({ date: '10:30' }, ['time'])).toMatchObject({ time: '10:30' })
  expect(joinMoment({ name: 'Ana' }, ['name'])).toEqual({ name: 'Ana' })
})
