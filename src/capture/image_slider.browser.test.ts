import { beforeAll, expect, test, vi } from 'vitest'
import { drawPage, loadTemplates } from '../../test/page'
import { drag } from '../../test/user'
import { App } from '../core/requests/app_requests'
import { currentPage } from '../ui/page'
import { renderTemplate } from '../ui/templates'
import '.'
import { handleImages, loadImagesSlider, noPicDownloadEventHandler } from './expense_images'

beforeAll(loadTemplates)

const picture = async () => new OffscreenCanvas(30, 40).getContext('2d')!.canvas.convertToBlob()
const all = (selector: string) => [...currentPage().querySelectorAll<HTMLImageElement>(selector)]

async function draw(images: string[], indexes?: string[]) {
  const download = vi.spyOn(App, 'downloadFile').mockReset().mockImplementation(picture)
  drawPage()
  currentPage().innerHTML = `${renderTemplate('image_slider', { images, indexes })}<button id="show_expense_button" data-id="group">`
  await loadImagesSlider()
  return download
}

test('each expense has its receipt, and the button opens the one in sight', async () => {
  const download = await draw(['/a.jpg', '', '/c.jpg'], ['a', 'b', 'c'])
  const button = all('#show_expense_button')[0]!
  const dots = () => all('.image-preview-dots-container > *').map((dot) => dot.className)
  expect([dots(), button.dataset.id]).toEqual([['current', '', ''], 'a'])
  await expect.poll(() => all('.ticket_img.zoomable').length).toBe(2)
  expect(download.mock.calls).toEqual([['/a.jpg'], ['/c.jpg']])
  expect(all('.ticket_img')[1]!.src).toContain('assets/bg-login.png')
  await drag(all('.receipt-page')[1]!.parentElement!, -250, 0)
  await expect.poll(() => [dots(), button.dataset.id]).toEqual([['', 'current', ''], 'b'])
})

test('one receipt stands alone, and none leaves no room', async () => {
  await draw(['/a.jpg'], ['a'])
  await expect.poll(() => all('.ticket_img')[0]!.naturalWidth).toBe(30)
  expect(all('.image-preview-dots-container, .zoomable')).toEqual([])
  await draw([])
  expect(currentPage().children).toHaveLength(1)
})

test.each([1, 2])('a receipt of %i pages that was photographed elsewhere can be downloaded', async (count) => {
  const images = Array.from({ length: count }, (_, page) => ({ local_path: null, remote_uri: `/${page}.jpg` }))
  drawPage()
  currentPage().innerHTML = renderTemplate('expense_image', { ticket: images[0], images, noEditableExpense: true })
  await handleImages()
  await expect.poll(() => all('.no_pic_download:not(.display-n)').length).toBe(count)
  vi.spyOn(App, 'downloadFile').mockReset().mockImplementation(picture)
  await noPicDownloadEventHandler(all('.no_pic_download')[count - 1]!)
  expect(App.downloadFile).toHaveBeenCalledWith(`/${count - 1}.jpg`)
  expect(all('.ticket_img')[count - 1]!.naturalWidth).toBe(30)
})
