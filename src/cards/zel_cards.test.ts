import { beforeEach, expect, test, vi } from 'vitest'
import type { ZelCard } from '../core/records/zel_card'
import { apiProvider } from '../core/requests/api_provider'
import { saveJSONInLocalStorage } from '../core/storage'
import { downloadUserZelCards, getZelCardGeneralLimits } from './downloads'
import { getGeneralLimits } from './general_limits'
import { cardConditions, cardHelpers } from './helpers'
import { isSwanCardBlockedForPinAttempts } from './pin_block'
import { getZelCardBusinessToken, hasProviderFeature } from './programmes'
import { getCardById, getIndexOfCard, getUserCards, isCardEditable, updateLocalZelCard } from './zel_cards'

vi.mock('../platform/database', () => ({ write: async () => undefined }))

const card = (id: number, more: Partial<ZelCard> = {}) =>
  ({ id, provider: 'SWAN', zel_card_state: 'ACTIVE', onboarding_completed: true, ...more }) as ZelCard

beforeEach(() =>
  saveJSONInLocalStorage(
    [card(7), card(8, { zel_card_state: 'TERMINATED' }), card(9, { onboarding_completed: false })],
    'zel_cards',
  ),
)

test('cards are found by their id, as a number or as the text of an attribute', () => {
  expect([getCardById('8'), getCardById(8), getCardById('x'), getCardById(null)].map((found) => found?.id)).toEqual([
    8,
    8,
    undefined,
    undefined,
  ])
  expect([card(9), card(10), undefined].map(getIndexOfCard)).toEqual([2, 0, 0])
  expect([7, 8, 9, 10].map(isCardEditable)).toEqual([true, false, false, false])
})

test('a changed card takes its own place, and an unknown one takes none', () => {
  updateLocalZelCard('8', card(8, { zel_card_state: 'SUSPENDED' }))
  updateLocalZelCard(10, card(10))
  expect(getUserCards().map(({ id, zel_card_state }) => [id, zel_card_state])).toEqual([
    [7, 'ACTIVE'],
    [8, 'SUSPENDED'],
    [9, 'ACTIVE'],
  ])
})

test('a card rests after wrong PINs until the moment that is meant in UTC, wherever the phone is', () => {
  const inMinutes = (minutes: number) =>
    new Date(Date.now() + minutes * 60_000).toISOString().slice(0, 19).replace('T', ' ')
  const reason = 'CARD_PIN_RETRY_WAITING_FOR_ACTIVATION'
  const isBlocked = (zel_card_state_reason: string | null, zel_card_pin_request_timestamp?: string) =>
    isSwanCardBlockedForPinAttempts(card(7, { zel_card_state_reason, zel_card_pin_request_timestamp }))
  vi.stubEnv('TZ', 'America/Lima')
  expect([isBlocked(reason, inMinutes(5)), isBlocked(reason, inMinutes(-5))]).toEqual([true, false])
  vi.stubEnv('TZ', 'Asia/Tokyo')
  expect([isBlocked(reason, inMinutes(5)), isBlocked(reason, inMinutes(-5))]).toEqual([true, false])
  expect([isBlocked(reason), isBlocked(null, inMinutes(5))]).toEqual([false, false])
  vi.unstubAllEnvs()
})

test("the company's token at a platform is that of the card's programme, else of any other there", () => {
  const programme = (id: number, provider_business_token?: string) => ({
    id,
    provider: { id: 'SWAN', features: [{ name: 'limits' }] },
    provider_business_token,
  })
  const tokenOf = (zel_card_company_id: number, provider: ZelCard['provider'] = 'SWAN') =>
    getZelCardBusinessToken(card(7, { zel_card_company_id, provider }))
  const user = { active_company: 1, companies: [{ id: 1, zel_card_companies: [programme(3, 'a'), programme(4, 'b')] }] }
  saveJSONInLocalStorage(user, 'current_user')
  expect([tokenOf(4), tokenOf(5), tokenOf(5, 'HUBUC')]).toEqual(['b', 'a', ''])
  expect(hasProviderFeature('SWAN', 'limits')).toBe(true)
  expect(hasProviderFeature('SWAN', 'see-card-balance')).toBe(false)
})

test('a download shows the newest card first, and one that fails leaves what the phone has', async () => {
  const send = vi.spyOn(apiProvider, 'sendRequest')
  const ids = () => getUserCards().map(({ id }) => id)
  const withPlan = (features: object[]) =>
    saveJSONInLocalStorage({ active_company: 1, companies: [{ id: 1, license: { features } }] }, 'current_user')
  withPlan([{ id: 26 }])
  send.mockResolvedValueOnce({ status: 'ok', data: [card(1), card(2), card(3)] })
  expect([await downloadUserZelCards(), ids()]).toEqual([true, [3, 2, 1]])
  for (const answer of [Promise.reject(new Error('gone')), Promise.resolve({ status: 'ok' })]) {
    send.mockReturnValueOnce(answer)
    expect([await downloadUserZelCards(), ids()]).toEqual([false, [3, 2, 1]])
  }
  // What is on its way when a card is blocked doesn't know of it.
  send.mockImplementationOnce(async () => {
    updateLocalZelCard(3, card(3, { zel_card_state: 'SUSPENDED' }))
    return { status: 'ok', data: [card(3)] }
  })
  send.mockResolvedValueOnce({ status: 'ok', data: [card(3, { zel_card_state: 'SUSPENDED' })] })
  expect([await downloadUserZelCards(), getCardById(3)?.zel_card_state]).toEqual([true, 'SUSPENDED'])
  send.mockResolvedValueOnce({ status: 'ok', data: { amount_day_limit: 0 } })
  await getZelCardGeneralLimits()
  expect(getGeneralLimits()).toEqual({ MAX_MONTH_LIMIT_VALUE: 3000, MAX_DAY_LIMIT_VALUE: 0 })
  send.mockClear()
  withPlan([])
  expect([await downloadUserZelCards(), ids(), send.mock.calls]).toEqual([true, [], []])
  send.mockRestore()
})

test('templates learn of a card by its id, and of a merchant by the codes of its own platform', () => {
  saveJSONInLocalStorage([card(15, { card_pan_last_four_digits: '7719' })], 'zel_cards')
  saveJSONInLocalStorage([{ provider: 'SWAN', icon: 'icon-gas', name: 'Fuel', mcc_list: [5541] }], 'mcc_groups')
  const { getLast4DigitsOfPanZelCard, getZelCardMccItem } = cardHelpers
  expect([15, 16, '1234', undefined].map((value) => getLast4DigitsOfPanZelCard!(value))).toEqual([
    '7719',
    '',
    '1234',
    '',
  ])
  expect(['SWAN', 'HUBUC'].map((provider) => getZelCardMccItem!('5541', 'icon', provider))).toEqual([
    'icon-gas',
    'icon-help',
  ])
  const blocked = {
    zel_card_state_reason: 'CARD_PIN_RETRY_WAITING_FOR_ACTIVATION',
    zel_card_pin_request_timestamp: '2999-01-01 00:00:00',
  }
  const { isZelCardSuspended, isZelCardSuspendedByAdmin } = cardConditions
  const marks = [card(1, blocked), card(1, { ...blocked, provider: 'HUBUC' }), card(1, { zel_card_state: 'SUSPENDED' })]
  expect(marks.map((one) => [isZelCardSuspended!(one), isZelCardSuspendedByAdmin!(one)])).toEqual([
    [true, true],
    [false, false],
    [true, false],
  ])
})
