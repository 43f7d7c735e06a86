import { expect, test, vi } from 'vitest'
import type { Reply } from '../../test/api'
import { drawPage, loadTemplates } from '../../test/page'
import { startSession } from '../../test/session'
import { expenseModel } from '../core/state_models'
import { saveJSONInLocalStorage } from '../core/storage'
import { my_geolocation } from '../navigation/my_geolocation'
import { geolocation } from '../platform/position'
import { currentPage, part } from '../ui/page'
import '../session'
import '../masterdata'
import '../taxes'
import './index'
import { chooseBusinessEventHanlder, getCloseBusinesses } from './close_businesses'

await loadTemplates()

const position = { coords: { longitude: -0.37, latitude: 39.47 } } as GeolocationPosition
const bar = {
  dis: 1450,
  obj: { business_name: 'Bar <Sol>', category_id: 1, fiscal_address: '', postal_code: '', city: '' },
}

async function search(reply: Reply): Promise<string | undefined> {
  drawPage()
  expenseModel.resetData()
  const { requests } = startSession(() => reply)
  currentPage().innerHTML = `<form data-form="ticket_data"><input name="category_id" data-business-category="2">
    <input name="name" data-state="expenseModel" data-state-key="business_name">
    <input id="cif" name="cif" value="B1" data-state="expenseModel"></form>`
  await getCloseBusinesses(position)
  return requests[0]?.body
}

test('a business around goes into the form, and takes the tax id of another one away', async () => {
  const asked = await search({ body: { status: 'ok', data: [bar] } })
  expect(asked).toBe('longitude=-0.37&latitude=39.47&max_distance=1000&category_id=2')
  const row = part('.js-fullscreen-view .js-choose-business')
  expect(row.textContent?.replace(/\s+/g, ' ')).toContain('Bar <Sol>')
  await chooseBusinessEventHanlder(row)
  const form = Object.fromEntries(new FormData(currentPage().querySelector('form')!))
  expect(form).toMatchObject({ name: 'Bar <Sol>', cif: '' })
  expect([expenseModel.getData('business_name'), expenseModel.getData('cif')]).toEqual(['Bar <Sol>', ''])
})

test('the tax id of a business is one of the company’s country', async () => {
  await search({ body: { status: 'ok', data: [{ ...bar, obj: { ...bar.obj, cif: '123456782' } }] } })
  saveJSONInLocalStorage({ companies: [{ id: 1, country_id: 'FR' }], active_company: 1 }, 'current_user')
  await chooseBusinessEventHanlder(part('.js-fullscreen-view .js-choose-business'))
  expect(currentPage().querySelector('#cif')?.className).toBe('')
})

test.each<[what: string, reply: Reply]>([
  ['nothing around', { body: { status: 'ok', data: [] } }],
  ['no answer', { status: 500 }],
])('who finds no business is told so: %s', async (_what, reply) => {
  await search(reply)
  expect(part('.mensaje').childElementCount).toBe(1)
  expect(part('.js-fullscreen-view').checkVisibility()).toBe(false)
})

test('where the phone is matters only to the form that has asked', () => {
  drawPage()
  const search = vi.spyOn(my_geolocation, 'positionSuccessCallback').mockReturnValue(undefined)
  const locate = vi.spyOn(geolocation!, 'getCurrentPosition').mockReturnValue(undefined)
  for (const _ of ['left', 'open']) {
    currentPage().innerHTML = '<form data-form="ticket_data"></form>'
    my_geolocation.getCurrentPosition()
  }
  for (const [onPosition] of locate.mock.calls) onPosition(position)
  expect(search).toHaveBeenCalledOnce()
})
