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
      `<p class="row" tabindex="0" data-id="${id}" style="margin: 0; height: 50px"></p>`,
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

test('who has opened a row comes back to it, though the list has grown above it', () => {
  const { area, list, add } = drawList(200)
  while (add());
  const place = new ListPlace()
  area.scrollTop = 950
  place.touch('22')
  place.note(area)
  list.insertAdjacentHTML('afterbegin', '<p style="margin: 0; height: 50px"></p>')
  area.scrollTop = 0
  place.bringBack(area)
  expect(area.scrollTop).toBe(1000)
  expect(document.activeElement).toHaveProperty('dataset.id', '22')
})

test('who turns the phone on its side in a record still comes back to its row', () => {
  const { area, list, add } = drawList(800)
  while (add());
  const place = new ListPlace()
  const row = list.querySelector<HTMLElement>('[data-id="12"]')!
  place.touch('12')
  place.note(area)
  area.style.height = '300px'
  place.bringBack(area)
  expect(row.getBoundingClientRect().bottom).toBeLessThanOrEqual(area.getBoundingClientRect().bottom)
})
