import { expect, test } from 'vitest'
import { controlCodeIn, lastDigitsIn } from './card_photo'

const run = (text: string) => text.replace(/\s/g, '')

test.each([
  ['its code above its number', 'ZEL CARD\n4850207502\n5167 2204 9913 3308', '4850207502'],
  ['its code in groups', '48 5020 7502 CVV', '4850207502'],
  ['no more than a date', 'CADUCA 09/29', ''],
])('the control code of a card with %s', (_, text, code) => {
  expect(controlCodeIn(run(text))).toBe(code)
})

test.each([
  ['in groups', '5167 2204 9913 6041\nCADUCA 09/29', '6041'],
  ['with a longer run behind it', '5167220499136041 0929', '6041'],
  ['that is cut off', '5167 2204 9913', undefined],
])('the last digits of a number %s', (_, text, digits) => {
  expect(lastDigitsIn(run(text))).toBe(digits)
})
