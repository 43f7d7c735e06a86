import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { type Api, type Reply, serveApi, until } from '../../../test/api'
import { drawPage, loadTemplates } from '../../../test/page'
import { useAccount } from '../../core/files/account'
import { file_manager } from '../../core/files/file_manager'
import { readList } from '../../core/files/read_list'
import type { Expense } from '../../core/records/expense'
import { type Modules, register } from '../../core/registry'
import { changeSession } from '../../core/session_at_work'
import { saveJSONInLocalStorage } from '../../core/storage'
import { uploadExpenses, uploadWaitingExpenses } from './upload_expenses'

let user = 0
beforeAll(async () => {
  await file_manager.initialize()
  const amount = { decimals: 2 }
  const categories = { 4: { entity: { fields: { amount } } }, 5: { entity: { fields: { amount: { decimals: 0 } } } } }
  const stubs = {
    ocr: { saveIksToAPI: vi.fn() },
    userController: { getPermissionsForEntityAndMethod: () => true },
    companyRepository: { getCompanyCurrencyCode: (id: number) => (id === 12 ? 'CHF' : 'EUR') },
    categoryRepository: { getCategoriesFromFile: async () => [] },
    allowanceRepository: { getAllowancesFromFile: async () => [] },
    entityController: {
      getEntitiesByIds: async () => [],
      getEntitiesPermissionsConfigForList: () => ({ 0: { fields: { amount }, categories } }),
    },
  }
  for (const [name, stub] of Object.entries(stubs)) register(name as keyof Modules, stub as never)
})
beforeEach(() => {
  useAccount('https://api.test', `${Date.now()}.${user++}`)
  saveJSONInLocalStorage({ id: 1, active_company: 11, companies: [{ id: 11 }] }, 'current_user')
})

const answer: Api = ({ path, body }) => {
  if (path.includes('/GBP/')) return { status: 503 }
  if (path.includes('/rate/')) return { body: { rates: { USD: 1.25 }, date: '2024-03-05 17:00:00', source: 'bank' } }
  return { body: { status: 'ok', data: { ...JSON.parse(body || '{}'), _id: 'e1' } } }
}

const inDollars = {
  _id: 'localId_1',
  type_id: 0,
  category_id: 4,
  date: '2024-03-05 12:00:00',
  currency: 'USD',
  rate: '0',
  rate_source: '',
  rate_amount: '100',
  amount: 0,
} as Expense
const split = (...bases: unknown[]) => [21, 10].map((p, index) => ({ p, b: bases[index] })) as Expense['taxes']
const ofOtherDay = { rate: '2', amount: 50 }

test.each<[what: string, before: Partial<Expense>, after: Partial<Expense>]>([
  ['without a rate', { taxes: [{ p: 21, b: '0.00' }] }, { amount: 80, taxes: [{ p: 21, b: '66.12' }] }],
  ['with the taxes of its receipt', { taxes: split(41.32, 45.45) }, { amount: 80, taxes: split(33.06, 36.36) }],
  ['where cents don’t count', { category_id: 5, rate_amount: '99' }, { amount: 79 }],
  [
    'with the rate of another day',
    { ...ofOtherDay, taxes: split(20.66, 22.73) },
    { amount: 80, taxes: split(33.06, 36.37) },
  ],
  ['with an amount of its user', { ...ofOtherDay, amount: 51 }, { amount: 51, rate: '2' }],
  ['with a rate of its user', { ...ofOtherDay, rate_source: 'user_interaction' }, { amount: 50, rate: '2' }],
  ['and locked since', { locked_for_edit: true }, { amount: 0 }],
])('an expense that was saved %s goes up with what it makes on its day', async (_what, before, after) => {
  serveApi(answer)
  const expense = { ...inDollars, ...before }
  await file_manager.writeJSONInFile('tickets', [expense])
  await uploadExpenses([expense])
  expect(await readList('tickets')).toMatchObject([{ _id: 'e1', ...after }])
})

test('what was made for another company is converted into its currency, with cents whatever counts here', async () => {
  const requests = serveApi(answer)
  await uploadExpenses([{ ...inDollars, company_id: 12, category_id: 5, rate_amount: '99' }])
  expect(requests.find(({ path }) => path.includes('/rate/'))?.path).toContain('to=CHF')
  expect(JSON.parse(requests.at(-1)!.body)).toMatchObject({ amount: 79.2 })
})

test('each rate is asked for once, and none waits for another', async () => {
  const asked = () => requests.filter(({ path }) => path.includes('/rate/')).length
  const requests = serveApi(async (request) => {
    await until(() => asked() === 3)
    return answer(request)
  })
  const expenses = [
    ['USD', '2024-03-05 08:00:00'],
    ['USD', '2024-03-05 20:00:00'],
    ['USD', '2024-03-06 08:00:00'],
    ['GBP', '2024-03-06 08:00:00'],
  ].map(([currency, date]) => ({ ...inDollars, _id: `${currency} ${date}`, currency, date }))
  const uploads = await uploadExpenses(expenses)
  expect(uploads.map(({ sent, stored }) => stored && sent.amount)).toEqual([80, 80, 80, undefined])
  expect(asked()).toBe(3)
})

test('when the session ends while the phone stores a late rate, nothing goes up in that of the next', async () => {
  let letGo = () => {}
  const isHeld = new Promise<void>((resolve) => {
    letGo = resolve
  })
  const path = file_manager.getFileName('tickets')
  void navigator.locks.request(path, () => isHeld)
  const requests = serveApi(answer)
  const end = uploadExpenses([inDollars]).catch((error) => error)
  await until(async () => (await navigator.locks.query()).pending?.some(({ name }) => name === path))
  useAccount('https://api.test', 'next')
  changeSession()
  letGo()
  expect(await end).toMatchObject({ message: 'The session has ended' })
  expect(requests.filter(({ path }) => !path.includes('/rate/'))).toEqual([])
})

const waiting = { ...inDollars, company_id: 11, unsync: true }
const onServer = { ...waiting, _id: 'e1', id: 'e1', status_id: 1, unsync: undefined }

test.each<[what: string, before: Expense, rates: Reply, reason?: string]>([
  ['made here, while the service for rates is down', waiting, { status: 503 }],
  ['changed here, while the service for rates is down', { ...onServer, unsync: true }, { status: 503 }],
  ['that the server has for nothing', onServer, { status: 503 }],
  ['in a currency without a rate', waiting, { body: { error: 'No rate' } }, 'Type a rate'],
  ['that the server has, in a currency without a rate', onServer, { body: { error: 'No rate' } }],
])(
  'an expense %s goes up by itself once there is a rate, and never for nothing',
  async (_what, before, rates, reason) => {
    drawPage()
    await loadTemplates()
    saveJSONInLocalStorage([{ key: 'lang-update-currency-no-data', value: 'Type a rate' }], 'dictionary')
    await file_manager.writeJSONInFile('tickets', [before])
    const amounts: number[] = []
    const api =
      (down?: Reply): Api =>
      (request) => {
        if (request.path.includes('/rate/')) return down ?? answer(request)
        if (request.path.includes('/expenses') && request.body) amounts.push(JSON.parse(request.body).amount)
        return answer(request)
      }
    serveApi(api(rates))
    await uploadWaitingExpenses()
    expect(amounts).toEqual([])
    const [kept] = await readList<Expense>('tickets')
    expect([kept!.amount, kept!.refusal?.reason]).toEqual([0, reason])
    serveApi(api())
    await uploadWaitingExpenses()
    expect(amounts).toEqual([80])
    expect(await readList('tickets')).toMatchObject([{ _id: 'e1', amount: 80, rate: '1.25' }])
    await uploadWaitingExpenses()
    expect(amounts).toEqual([80])
  },
)
