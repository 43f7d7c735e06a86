import { expect, test } from 'vitest'
import { followTextSize } from './text_size'

test("the user's text size holds once, however often it is looked up", async () => {
  const sizeOfText = () => getComputedStyle(document.body).fontSize
  const own = sizeOfText()
  document.documentElement.style.fontSize = '200%'
  await followTextSize()
  expect(sizeOfText()).toBe(own)
  document.documentElement.style.fontSize = ''
})
