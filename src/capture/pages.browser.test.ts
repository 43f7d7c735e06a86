import { expect, test } from 'vitest'
import { getBase64ImageToSendToOcr, resetPreviews, saveImagePreview } from './pages'

function page(color: string): string {
  const canvas = Object.assign(document.createElement('canvas'), { width: 1080, height: 1920 })
  const drawing = canvas.getContext('2d')!
  drawing.fillStyle = color
  drawing.fillRect(0, 0, canvas.width, canvas.height)
  return canvas.toDataURL('image/jpeg')
}

test('many pages are read from one picture that every phone can draw, down to the last', async () => {
  for (const color of [...Array(11).fill('red'), 'blue']) saveImagePreview(page(color))
  const picture = Object.assign(new Image(), { src: await getBase64ImageToSendToOcr() })
  resetPreviews()
  await picture.decode()
  expect(picture.width * picture.height).toBeLessThanOrEqual(4096 * 4096)
  const drawing = document.createElement('canvas').getContext('2d')!
  drawing.drawImage(picture, 0, 30 - picture.height)
  const [red, , blue] = drawing.getImageData(9, 9, 1, 1).data
  expect([red! < 9, blue! > 245]).toEqual([true, true])
})
