import { beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { failed } from '../../test/failed'
import { openAppAs } from '../../test/whole_app'
import { getCurrentUser } from '../core/current_user'
import type { ZelCard, ZelCardMovement } from '../core/records/zel_card'
import { controller } from '../core/registry'
import { apiProvider } from '../core/requests/api_provider'
import { saveJSONInLocalStorage } from '../core/storage'
import { getLocalizedString } from '../ui/localization'
import { currentPage, isLoaderShowing, part } from '../ui/page'
import { loadPartialTemplate } from '../ui/templates'
import { setOnBoardingCompleted } from './activation'
import { answerQuestions } from './activation_steps'
import { checkBalances } from './balance_check'
import { getLimitsDetailTemplateData, getZelCardBalances } from './balances'
import { changeZelCardState } from './card_state'
import { getZelCardMovementsWithAssociatedExpense } from './movement_store'
import { showZelCardInfo } from './platform_pages'
import { getZelCardBusinessToken } from './programmes'
import { onSendZelCard3dsQuestions } from './security_questions'
import { getCardById } from './zel_cards'

const ID = 501
let card: ZelCard
let movements: ZelCardMovement[]

beforeAll(async () => {
  await openAppAs('lucia@brisaluz.example')
  card = getCardById(ID)!
  const business = getZelCardBusinessToken(card)
  const path = `/api/zel-card/business/${business}/actions/get-transactions?card_token=${card.zel_card_provider_card_token}`
  const answer = await apiProvider.sendRequest<{ data: ZelCardMovement[] }>('POST', path, { company: 11, business })
  movements = answer.data
})
beforeEach(() => void vi.restoreAllMocks())

test('each payment finds the expense on the phone that it has made', async () => {
  const joined = await getZelCardMovementsWithAssociatedExpense(structuredClone(movements), String(ID))
  expect(joined.some(({ expense }) => expense?.report)).toBe(true)
  expect(joined.map(({ expense }) => expense?._id)).toEqual(
    movements.map(({ expense_ids }) => expense_ids[0]?.expense_id),
  )
  // An expense that has gone since leaves nothing behind, and another card's payments are not this one's.
  const ofOther = await getZelCardMovementsWithAssociatedExpense(joined, 505)
  expect(ofOther.every(({ expense }) => !expense)).toBe(true)
})

test('the server hears of sums that differ from the limits, and of no others', async () => {
  const send = vi.spyOn(apiProvider, 'sendRequest')
  const now = new Date().toLocaleString('sv')
  const payment = (amount: number, status: ZelCardMovement['status'], mov_date = now) =>
    ({ ...movements[0]!, amount, status, mov_date }) as ZelCardMovement
  const reportOf = async (listed: ZelCardMovement[]) => {
    send.mockClear()
    await checkBalances(listed, card)
    return send.mock.calls.find(([, path]) => path.endsWith('register-balance-error'))?.[3]
  }
  expect(await reportOf(movements)).toBeUndefined()
  expect(await reportOf([...movements, payment(9, 'DECLINED'), payment(9, 'COMPLETED', '2020-01-01 10:00:00')])).toBe(
    undefined,
  )
  const [daily, monthly] = [0, 2].map((window) => {
    const limits = getLimitsDetailTemplateData(card, [card.limits])
    return limits.generic_limits!.find((bar) => bar.window === window)!.current_balance
  })
  expect(await reportOf([...movements, payment(0.01, 'PENDING')])).toEqual({
    has_monthly_balance_error: true,
    month_limit_total: monthly,
    month_movements_total: (Number(monthly) + 0.01).toFixed(2),
    has_daily_balance_error: true,
    daily_limit_total: daily,
    daily_movements_total: (Number(daily) + 0.01).toFixed(2),
  })
})

const isFull = (track: Element) => track.clientWidth > 0 && track.clientWidth === track.firstElementChild!.clientWidth

test('the details show what is left of each limit, and what a family of merchants may take', async () => {
  const balances = await getZelCardBalances(ID)
  const exhausted = balances.map((limit) => (limit.window === 0 ? { ...limit, balance: { amount: 0 } } : limit))
  const [restaurants] = balances.filter(({ mcc_group }) => mcc_group)
  const shut = { ...restaurants!, mcc_group: { ...restaurants!.mcc_group!, id: 523 }, window: 0, amount: 0 }
  const off = { ...restaurants!, mcc_group: { ...restaurants!.mcc_group!, id: 525, name: 'Off' }, active: false }
  const business = { status: 'ok', data: { gpa: [{ amount: 100 }, { amount: 120.5 }] } }
  const limits = getLimitsDetailTemplateData(card, [[...exhausted, shut, off], business])
  const { provider } = card
  loadPartialTemplate('zel_card_details_tab', currentPage(), {
    ...{ provider, limits, currency: '€', company_currency: '€' },
  })
  const texts = (selector: string) =>
    [...currentPage().querySelectorAll(selector)].map((element) => element.textContent!.replace(/\s+/g, ' ').trim())
  expect(texts('.limit')[0]).toMatch(/400 € \/ 400 €$/)
  await vi.waitUntil(() => isFull(currentPage().querySelector('.limit-track')!), { timeout: 20_000 })
  expect(texts('.restrictions > li')).toEqual([
    'Restaurantes Día 60 € Mes 450 €',
    'Transporte Máx. Máx.',
    'Restaurantes Día 0 €',
    'Gasolineras Mes 300 €',
    'Off Mes 450 €',
  ])
  // What allows nothing, or is not in force, has no bars.
  expect(texts('h3')).toEqual(['Restaurantes', 'Gasolineras'])
  // What is booked is there, but for the charges that are on their way.
  expect(texts('.facts > div')).toEqual([
    'Saldo actual:120,50 €',
    'Cargos pendientes:20,50 €',
    'Saldo disponible:100,00 €',
  ])
})

test('a card counts as blocked when it is, also if the answer was lost', async () => {
  const send = apiProvider.sendRequest.bind(apiProvider)
  vi.spyOn(apiProvider, 'sendRequest').mockImplementationOnce(async (...request) => {
    await send(...request)
    throw failed(0)
  })
  await changeZelCardState(505, 'SUSPENDED')
  expect(getCardById(505)?.zel_card_state).toBe('SUSPENDED')
})

test.each([
  ['a refusal', { status: 'error', data: { message: 'Not today' } }],
  ['an answer without a card', { status: 'ok' }],
])('%s is no success, and leaves the card as it was', async (_what, answer) => {
  vi.spyOn(apiProvider, 'sendRequest').mockResolvedValue(answer)
  await expect(changeZelCardState(ID, 'SUSPENDED')).rejects.toBeTruthy()
  await expect(setOnBoardingCompleted(ID)).rejects.toBeTruthy()
  expect(getCardById(ID)).toEqual(card)
})

test('who has left the security questions without waiting hears that their answers were not saved', async () => {
  loadPartialTemplate('zel_card_3ds_questions', currentPage(), answerQuestions(card))
  for (const answer of currentPage().querySelectorAll('input')) answer.value = 'Zarzaparrilla'
  vi.spyOn(apiProvider, 'sendRequest').mockImplementationOnce(async () => {
    currentPage().replaceChildren()
    return { status: 'ok', data: { success: false } }
  })
  await onSendZelCard3dsQuestions(currentPage().querySelector<HTMLElement>('.js-on-send-3ds-questions')!)
  expect(part('.mensaje').textContent).toContain(getLocalizedString('lang-default-error'))
})

test('a card whose platform tells its balance alone shows that', async () => {
  const user = getCurrentUser()!
  const withBalance = structuredClone(user)
  for (const { provider } of withBalance.companies!.flatMap(({ zel_card_companies = [] }) => zel_card_companies))
    provider.features = [{ name: 'see-card-balance' }]
  saveJSONInLocalStorage(withBalance, 'current_user')
  onTestFinished(() => saveJSONInLocalStorage(user, 'current_user'))
  await controller.zel_card_screen(undefined, ID)
  currentPage().querySelector<HTMLElement>('#detail-zel-card-tab')!.click()
  await expect.poll(() => currentPage().querySelector('.facts-total')?.textContent).toMatch(/\d/)
  expect(currentPage().querySelectorAll('.limits')).toHaveLength(1)
})

test('who waits for the number of a card is told when it can not be had', async () => {
  vi.spyOn(apiProvider, 'sendRequest').mockImplementation(
    () => new Promise((_, reject) => setTimeout(() => reject(failed(500)), 500)),
  )
  const button = document.createElement('button')
  button.dataset.id = String(ID)
  const showing = showZelCardInfo(button)
  await expect.poll(isLoaderShowing).toBe(true)
  await showing
  await expect.poll(() => part('.mensaje').textContent).toContain(getLocalizedString('lang-server-unavailable'))
  expect(isLoaderShowing()).toBe(false)
})
