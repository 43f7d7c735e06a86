import { expect, test, vi } from 'vitest'
import { App } from '../core/requests/app_requests'
import { bgLoadImage } from './images'

test('in place of a picture that cannot be had stands one that the phone has', async () => {
  vi.spyOn(App, 'downloadFile').mockRejectedValue({ status: 404 })
  document.head.insertAdjacentHTML('beforeend', '<base href="/">')
  document.body.innerHTML = '<img id="receipt">'
  await bgLoadImage('#receipt', '/api/picture.jpg')
  const image = document.querySelector('img')!
  await image.decode()
  expect(image.naturalWidth).toBeGreaterThan(0)
})
