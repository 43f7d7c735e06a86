import { beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { openAppAs } from '../../test/whole_app'
import { getCurrentUser } from '../core/current_user'
import { takeInHand } from '../core/expense_at_hand'
import { features } from '../core/features'
import { file_manager } from '../core/files/file_manager'
import { readList } from '../core/files/read_list'
import type { Company } from '../core/records/company'
import type { Expense } from '../core/records/expense'
import { controller, modules } from '../core/registry'
import { apiProvider } from '../core/requests/api_provider'
import { saveJSONInLocalStorage } from '../core/storage'
import { storedRecord } from '../core/stored_record'
import { keepEntered } from '../expenses/form/keep_entered'
import { app_history } from '../navigation/history'
import { feedbackModal, isFeedbackShowing } from '../navigation/modals'
import { isPageInPageShowing } from '../navigation/panels'
import { leadAway } from '../navigation/typed_forms'
import { currentPage } from '../ui/page'
import { saveKilometres } from './save_mileage'
import { getVehicleTypes } from './vehicle_types'

const drive = {
  user_id: 101,
  company_id: 11,
  type_id: 2,
  status_id: 1,
  category_id: 0,
  date: '2026-03-04 10:20:30',
  name: 'Oficina - Alcoy',
  origin: 'Valencia',
  destination: 'Alcoy',
  usual_route_id: '854',
  distance: 105,
  unit_price: 0.26,
  amount: 27.3,
}
const stored = [
  { ...drive, _id: 'drive', id: 'drive' },
  { ...drive, _id: 'locked', id: 'locked', locked_for_edit: true },
  {
    ...drive,
    _id: 'unlisted',
    id: 'unlisted',
    vehicle_type_id: 899,
    distance: 12.345,
    unit_price: 0.2625,
    amount: 3.24,
  },
]

beforeAll(async () => {
  await openAppAs('lucia@brisaluz.example')
  await file_manager.changeJSONInFile<object>('tickets', (expenses) => [...expenses, ...stored])
  const [own] = getVehicleTypes().filter(({ id }) => id === 803)
  saveJSONInLocalStorage(
    [...getVehicleTypes(), { ...own, id: 805, name: 'Con combustible', unit_price: 0 }],
    'vehicle_types',
  )
})
beforeEach(async () => {
  takeInHand({})
  app_history.resetHistory('home', [])
  await feedbackModal('hide')
})

const timeout = 20_000
const find = <T extends HTMLElement = HTMLInputElement>(selector: string) =>
  vi.waitUntil(() => document.querySelector<T>(selector), { timeout })
const tap = async (selector: string) => (await find<HTMLElement>(selector)).click()
const field = (name: string) => currentPage().querySelector<HTMLInputElement>(`[name="${name}"]`)!
const values = (...names: string[]) => names.map((name) => field(name).value)
const sheetIsGone = () => vi.waitUntil(() => !isPageInPageShowing(), { timeout })

async function type(name: string, text: string): Promise<void> {
  await userEvent.fill(field(name), text)
  field(name).blur()
}

async function choose(opener: string, option: string): Promise<void> {
  await tap(opener)
  const row = await vi.waitUntil(
    () =>
      [...document.querySelectorAll<HTMLElement>('.selector-option')].find((one) => one.textContent?.includes(option)),
    { timeout },
  )
  row.click()
  await sheetIsGone()
}

async function chooseRoute(name: string): Promise<void> {
  await tap('[data-ruta="selectUsualRoutesv2"]')
  await choose('.js-routes-usual-routes-option', name)
}

async function typeRoute(origin: string, destination: string, distance: string): Promise<void> {
  await tap('[data-ruta="selectUsualRoutesv2"]')
  await tap('.js-routes-usual-routes-option')
  await tap('.js-add-custom-external-list-field')
  await sheetIsGone()
  expect(values('origin', 'destination', 'distance')).toEqual(['', '', '0.00'])
  await type('origin', origin)
  await type('destination', destination)
  await type('distance', distance)
}

/** The company's rules can have something to say. */
const goOn = () => document.querySelector<HTMLElement>('[data-feedback-modal] .mensaje .js-go-on')?.click()

/** Saves the form, and gives what would reach the service, which all tests share. */
async function save(id: string): Promise<unknown> {
  const form = field('type_id').form!
  const [there] = await modules.expenseRepository.getExpenseByIds([id])
  const send = vi.spyOn(apiProvider, 'sendRequest')
  send.mockImplementation(async (method, _path, _headers, body) => ({
    status: 'ok',
    data: method === 'GET' ? there : { ...(body as object), _id: id },
  }))
  const save = saveKilometres(id)
  await vi.waitUntil(() => goOn() ?? send.mock.calls.length > 0, { timeout })
  await save
  const [[method, path, , body] = []] = send.mock.calls.filter(([method]) => method !== 'GET')
  // The form is drawn anew, as the service has the expense now.
  await vi.waitUntil(() => !form.isConnected && field('date').value, { timeout })
  send.mockRestore()
  expect([method, path]).toEqual(['PUT', expect.stringContaining(`/expenses/${id}`)])
  return body
}

test('route, round trip, vehicle, distance and price make the amount, to the cent', async () => {
  await controller.kilometres()
  await chooseRoute('Sagunto')
  expect(values('distance', 'unit_price', 'amount')).toEqual(['29.50', '0.260', '7.67'])
  await tap('.js-custom-checkbox-item:has([name="is_round_trip"])')
  expect(values('distance', 'amount')).toEqual(['59.00', '15.34'])
  await choose('[data-ruta="selectVehicleType"]', 'Eléctrico')
  await vi.waitUntil(() => field('amount').value === '5.31', { timeout })
  await type('distance', '12.5')
  expect(values('distance', 'unit_price', 'amount')).toEqual(['12.50', '0.090', '1.13'])
  await choose('[data-ruta="selectVehicleType"]', 'Con combustible')
  await vi.waitUntil(() => field('amount').value === '0.00', { timeout })
  expect(values('unit_price')).toEqual(['0.000'])
  await tap('.field:has([name="vehicle_type_id"]) .js-empty-choice')
  await vi.waitUntil(() => field('amount').value === '3.25', { timeout })
  await tap('.field:has([name="usual_route_id"]) .js-empty-choice')
  await vi.waitUntil(() => field('amount').value === '0.00', { timeout })
  expect(values('usual_route_id', 'origin', 'name')).toEqual(['', '', ''])
})

test('a vehicle that the company wants remembered comes back with its price, as long as it is in use', async () => {
  const remembered = [{ field: 'vehicle_type_id', entities: [2] }]
  const user = { ...getCurrentUser()!, settings: { settings: { app: { preselect_last_values: remembered } } } }
  saveJSONInLocalStorage(user, 'current_user')
  modules.userRepository.saveEntityDataInPreferencesIfNeeded({ user_id: user.id, vehicle_type_id: 803 }, 2)
  await controller.kilometres()
  expect(values('vehicle_type_id', 'unit_price')).toEqual(['803', '0.090'])
  saveJSONInLocalStorage(
    getVehicleTypes().map((type) => ({ ...type, active: type.id !== 803 })),
    'vehicle_types',
  )
  await controller.kilometres()
  expect(values('vehicle_type_id', 'unit_price')).toEqual(['', '0.260'])
})

test('a link leads nobody away from a drive that was put together without typing', async () => {
  await controller.kilometres()
  await chooseRoute('Sagunto')
  const open = vi.fn()
  leadAway(open)
  await vi.waitUntil(isFeedbackShowing, { timeout })
  expect(open).not.toHaveBeenCalled()
})

test('a typed route takes the place of the stored one, with a distance of its own', async () => {
  await controller.kilometres(undefined, 'drive')
  await typeRoute('Taller', 'Puerto', '8')
  const route = { name: 'Taller Puerto', origin: 'Taller', destination: 'Puerto', usual_route_id: '' }
  expect(await save('drive')).toMatchObject({ ...route, distance: 8, amount: 2.08, unit_price: 0.26 })
})

test('a company that lets routes be typed beside its own list asks for the typed one', async () => {
  const user = getCurrentUser()!
  const [company, ...others] = user.companies!
  const grants = vi.spyOn(modules.userRepository, 'currentUserHasPermissionOnAction').mockReturnValue(false)
  const asked = async (usual_routes_different_routes: boolean) => {
    const license = { features: [{ id: features.FEATURE_USUAL_ROUTES }] }
    const settings = { settings: { app: { usual_routes_different_routes } } }
    saveJSONInLocalStorage({ ...user, companies: [{ ...company, license, settings }, ...others] }, 'current_user')
    await controller.kilometres()
    return [...currentPage().querySelectorAll<HTMLElement>('.field')]
      .filter((one) => one.checkVisibility() && one.querySelector('[name="name"], [name="custom_fields.__trayecto"]'))
      .map((one) => one.querySelector('label, .field-label')?.textContent?.trim())
  }
  const [free, listed] = [await asked(true), await asked(false)]
  saveJSONInLocalStorage(user, 'current_user')
  grants.mockRestore()
  expect([free, listed]).toEqual([['Trayecto *', 'Trayectos habituales'], ['Trayecto *']])
})

test('who corrects where a stored drive went can correct how far that was', async () => {
  await controller.kilometres(undefined, 'drive')
  expect(field('distance').disabled).toBe(true)
  await type('destination', 'Sagunto')
  expect(field('distance').disabled).toBe(false)
})

test('a distance from the map counts only for the places that it was measured between', async () => {
  await controller.kilometres()
  const measure = async (destination: string) => {
    await tap('[data-ruta="selectUsualRoutesv2"]')
    await tap('.js-routes-map-routes-option')
    await userEvent.fill(await find('#km_origin'), 'Valencia')
    await userEvent.fill(await find('#km_destination'), destination)
    await tap('.js-calculate-km-map')
    await find('[name="km_distance"]')
  }
  const accept = async () => {
    await tap('.js-accept-map-km-config')
    await sheetIsGone()
  }
  await measure('Madrid')
  await accept()
  expect(values('name', 'destination')).toEqual(['Valencia - Madrid', 'Madrid'])
  expect(Number(field('distance').value)).toBeGreaterThan(300)
  await measure('Madrid')
  await userEvent.fill(await find('#km_destination'), 'Alcoy')
  await accept()
  expect(values('name', 'distance', 'amount')).toEqual(['Valencia - Alcoy', '0.00', '0.00'])
})

test('the fields of the catch-all category are not for mileage, which is stored under it', async () => {
  const fields = [{ key: 'why', field_type: 'text' }]
  await file_manager.changeJSONInFile<{ id: number }>('categories', (categories) =>
    categories.map((one) => (one.id === 0 ? { ...one, category_company_fields: [{ fields }] } : one)),
  )
  await controller.kilometres()
  expect(field('custom_fields.project')).not.toBeNull()
  expect(field('custom_fields.why')).toBeNull()
})

test('of a locked expense only the report can be changed', async () => {
  await controller.kilometres(undefined, 'locked')
  const controls = currentPage().querySelectorAll<HTMLInputElement>(
    '.fields :is(input:not([type="hidden"]), select, textarea, button)',
  )
  const open = [...controls].filter((control) => !control.disabled && control.checkVisibility())
  expect(open.map((control) => control.dataset.ruta)).toEqual(['selectReport'])
})

test('a save leaves alone what was not changed, also what the form has no name or no decimals for', async () => {
  const { _id, ...asStored } = stored.find((one) => one._id === 'unlisted')!
  await controller.kilometres(undefined, 'unlisted')
  expect(await save('unlisted')).toMatchObject(asStored)
  await type('comments', 'Visit')
  expect(await save('unlisted')).toMatchObject({ ...asStored, comments: 'Visit' })
})

test('a drive whose save the end of the session interrupts is as saved as any other', async () => {
  await controller.kilometres()
  await typeRoute('Garaje', 'Muelle', '8')
  vi.spyOn(apiProvider, 'sendRequest').mockReturnValue(new Promise(() => {}))
  void saveKilometres()
  const onPhone = async () => {
    goOn()
    return (await readList<Expense>('tickets')).find(({ origin }) => origin === 'Garaje')
  }
  const saved = await vi.waitUntil(onPhone, { timeout })
  await keepEntered()
  expect(await onPhone()).toEqual(saved)
})

test('nobody is asked for the cents of a drive that is paid in yen', async () => {
  const companies = storedRecord<Company[]>('allCompanies', [])
  saveJSONInLocalStorage(
    companies.map((company) => ({ ...company, currency: 'JPY' })),
    'allCompanies',
  )
  onTestFinished(() => saveJSONInLocalStorage(companies, 'allCompanies'))
  await controller.kilometres()
  await typeRoute('Puerto', 'Faro', '12.5')
  expect(values('amount')).toEqual(['3'])
  vi.spyOn(apiProvider, 'sendRequest').mockReturnValue(new Promise(() => {}))
  void saveKilometres()
  const onPhone = async () => {
    expect(document.querySelector('.save-kilometres-no-check-amount')).toBeNull()
    goOn()
    return (await readList<Expense>('tickets')).find(({ destination }) => destination === 'Faro')
  }
  await vi.waitUntil(onPhone, { timeout })
})
