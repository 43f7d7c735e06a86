import { beforeEach, expect, test, vi } from 'vitest'
import type { ZelCard } from '../core/records/zel_card'
import { saveJSONInLocalStorage } from '../core/storage'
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
  expect(hasProviderFeature('SWAN', 'limits')).toEqual({ name: 'limits' })
  expect(hasProviderFeature('SWAN', 'see-card-balance')).toBeUndefined()
})
