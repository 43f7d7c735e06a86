import { expect, test } from 'vitest'
import type { Reply } from '../../../test/api'
import { drawPage, loadTemplates } from '../../../test/page'
import { startSession } from '../../../test/session'
import { currentPage, part } from '../../ui/page'
import { renderTemplate } from '../../ui/templates'
import { chosenIn, fillCompanyByCif, readCompanyForm, removeCompanyInfo } from './company_form'
import '../../masterdata'
import '../../taxes'
import '../index'

await loadTemplates()

const input = (name: string) => currentPage().querySelector<HTMLInputElement>(`[name="${name}"]`)!

/** Asks for one tax id while the field already holds what the user has typed by the time the answer comes. */
async function lookUp(asked: string, typed: string, reply: Reply): Promise<void> {
  drawPage()
  currentPage().innerHTML = renderTemplate('first_login', { countries_list: [{ code: 'ES' }, { code: 'FR' }] })
  startSession(async () => {
    input('cif').value = typed
    return reply
  })
  input('cif').value = asked
  await fillCompanyByCif(asked)
}

const company = {
  name: 'Nieto',
  fiscal_address: 'Calle Mayor, 1',
  postal_code: null,
  city: 'Alicante',
  country_id: 'FR',
}
const found = { body: { status: 'ok', data: company } }
const refused = { status: 403, body: { data: { message: 'No puedes ver esta empresa.' } } }

test('a known company fills and locks the form, also where it says nothing', async () => {
  await lookUp('B1234567', 'B1234567', found)
  expect(input('name')).toMatchObject({ value: 'Nieto', readOnly: true })
  expect(Object.values(readCompanyForm().fields)).not.toContain('')
  expect(currentPage().querySelector('.checked')?.parentElement?.dataset.countryCode).toBe('FR')
})

test('the answer for a tax id that no longer stands in the field changes nothing', async () => {
  await lookUp('B1234567', 'B12345674', found)
  expect(input('name')).toMatchObject({ value: '', readOnly: false })
  await lookUp('B1234567', 'B12345674', refused)
  expect(part('.mensaje').childElementCount).toBe(0)
})

test('another tax id empties what the last one has filled, and nothing that the user has entered', async () => {
  await lookUp('B1234567', 'B1234567', found)
  removeCompanyInfo('first_login_form', false)
  expect(input('name')).toMatchObject({ value: '', readOnly: false })
  input('name').value = 'Mine'
  removeCompanyInfo('first_login_form', false)
  expect([input('name').value, chosenIn('distance-unit-checks')?.distanceUnit]).toEqual(['Mine', 'KM'])
})
