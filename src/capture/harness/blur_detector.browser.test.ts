import { expect, test } from 'vitest'
import { pixelsOf } from '../crop/contours'
import { isImageBlur } from './blur_detector'
import { drawPicture } from './pictures'

test.each([
  ['sharp', 4, false],
  ['blurred', 5, true],
])('a %s receipt counts as such', async (_, number, isBlurred) => {
  const picture = Object.assign(new Image(), { src: drawPicture(number) })
  await picture.decode()
  expect(await isImageBlur(pixelsOf(picture, { width: 1080, height: 1920 }))).toBe(isBlurred)
})
