import { expect, test } from 'vitest'
import { growWhenNear } from './growing_list'
import { ListPlace } from './list_place'

function drawList(height: number): { area: HTMLElement; list: HTMLElement; add: () => boolean } {
  document.body.innerHTML = `<main style="height: ${height}px; overflow: auto"><div></div></main>`
  const area = document.querySelector<HTMLElement>('main')!
  const list = area.querySelector('div')!
  const add = () => {
    const id = list.childElementCount + 1
    list.insertAdjacentHTML(
      'beforeend',
      `<p class="one" tabindex="0" data-id="${id}" style="margin: 0; height: 50px"></p>`,
    )
    return id < 40
  }
  return { area, list, add }
}

test('a phone that is turned upright shows more of a list, though nobody can scroll', async () => {
  const { area, list, add } = drawList(200)
  growWhenNear(area, list, add)
  await expect.poll(() => list.offsetHeight).toBeGreaterThan(200)
  expect(list.childElementCount).toBeLessThan(10)
  area.style.height = '900px'
  await expect.poll(() => list.offsetHeight).toBeGreaterThan(900)
})

test('who opens a row with a screen reader, without a pointer, comes back to that row', () => {
  const { area, list, add } = drawList(200)
  while (add());
  const place = new ListPlace('.one')
  place.watch(list, area)
  area.scrollTop = 1000
  list.querySelector<HTMLElement>('[data-id="22"]')!.click()
  area.scrollTop = 0
  place.bringBack(area)
  expect(area.scrollTop).toBe(1000)
  expect(document.activeElement).toHaveProperty('dataset.id', '22')
})

test('who turns the phone on its side in a record still comes back to its row', () => {
  const { area, list, add } = drawList(800)
  while (add());
  const place = new ListPlace('.one')
  place.watch(list, area)
  const row = list.querySelector<HTMLElement>('[data-id="12"]')!
  row.click()
  area.style.height = '300px'
  place.bringBack(area)
  expect(row.getBoundingClientRect().bottom).toBeLessThanOrEqual(area.getBoundingClientRect().bottom)
})
