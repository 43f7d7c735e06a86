import { beforeEach, expect, test, vi } from 'vitest'
import type { ZelCard, ZelCardLimit } from '../core/records/zel_card'
import { keyValues, saveJSONInLocalStorage } from '../core/storage'
import { getCardBalances, getLimitsDetailTemplateData } from './balances'
import { mapLimitToBarFormat } from './limit_bars'
import { getCardLimits } from './limits'

vi.mock('../platform/database', () => ({ write: async () => undefined }))

const family = (id: number, provider = 'SWAN') => ({ id, name: `family ${id}`, icon: `icon-${id}`, provider })
const limit = (window: number, amount: number, more: object = {}) =>
  ({ type: 0, window, amount, active: true, limit_type: 1, ...more }) as ZelCardLimit
const ofFamily = (id: number) => ({ mcc_group: family(id), mcc_group_id: id })
const ofShop = (limit_type: number, id = 1) => ({
  limit_type,
  mid_group_id: id,
  mid_group: { name: `shop ${id}`, url_image: '' },
})
const card = (limits: ZelCardLimit[] = []) => ({ id: 7, provider: 'SWAN', limits }) as ZelCard

beforeEach(() => {
  saveJSONInLocalStorage({ MAX_MONTH_LIMIT_VALUE: 2500, MAX_DAY_LIMIT_VALUE: 500 }, 'zel_card_general_limits')
  saveJSONInLocalStorage([family(12), family(3), family(7), family(8, 'HUBUC')], 'mcc_groups')
  const programme = { id: 1, provider: { id: 'SWAN', features: [{ name: 'limits' }, { name: 'see-card-balance' }] } }
  saveJSONInLocalStorage({ active_company: 1, companies: [{ id: 1, zel_card_companies: [programme] }] }, 'current_user')
})

test.each<[string, amount: number, left: object, spent: number | string, percentage: number | undefined]>([
  ['a part', 600, { balance: { amount: 150.5 } }, '449.50', 75],
  ['nothing', 600, { balance: { amount: 600 } }, 0, 0],
  ['all', 600, { balance: { amount: 0 } }, 600, 100],
  ['all, by the card alone', 600, { pivot: { balance: 0 } }, 600, 100],
  ['all, since nothing is known to be left', 600, { pivot: { balance: null } }, 600, 100],
  ['more than all', 600, { balance: { amount: -60 } }, 660, 110],
  ['what the card knows, where the platform says 0', 600, { balance: { amount: 0 }, pivot: { balance: 200 } }, 400, 67],
  ['nothing, as long as nobody has said anything', 600, {}, 0, 0],
  ['cents that binary fractions blur', 0.3, { balance: { amount: 0.1 } }, '0.20', 67],
  ['nothing where nothing is allowed', 0, { balance: { amount: 0 } }, 0, undefined],
])('of a limit is spent: %s', (_, amount, left, spent, percentage) => {
  expect(mapLimitToBarFormat(limit(0, amount, left))).toMatchObject({ current_balance: spent, limit_amount: amount })
  expect(mapLimitToBarFormat(limit(0, amount, left)).percentage).toBe(percentage)
})

test('a card without limits of its own has those of the company, and so have all families of its platform', () => {
  const { generic_limits, dailyVelocityLimit, monthlyVelocityLimit, restrictionsSummary } = getCardLimits([], card())
  expect(generic_limits).toEqual([])
  expect(dailyVelocityLimit).toEqual({ current_balance: 0, limit_amount: 500, window: 0, active: true })
  expect(monthlyVelocityLimit).toEqual({ current_balance: 0, limit_amount: 2500, window: 2, active: true })
  expect(
    Object.entries(restrictionsSummary!).map(([id, { day, month }]) => [id, day?.limit_amount, month?.limit_amount]),
  ).toEqual([
    ['3', 500, 2500],
    ['7', 500, 2500],
    ['12', 500, 2500],
  ])
  keyValues.removeItem('zel_card_general_limits')
  expect(getCardLimits([], card()).dailyVelocityLimit?.limit_amount).toBe(600)
})

test('each limit stands where it belongs', () => {
  const limits = [
    limit(0, 50, ofFamily(7)),
    limit(0, 40, ofFamily(7)),
    limit(1, 90, ofFamily(12)),
    limit(2, 30, { ...ofFamily(3), active: false }),
    limit(0, 400),
    limit(1, 900),
    limit(2, 1000, { active: false }),
    limit(3, 100, { type: 1, weekdays: [6, 7] }),
    limit(2, 250, ofShop(2)),
    limit(1, 250, ofShop(3, 2)),
    limit(0, 250, ofShop(1, 3)),
  ]
  const found = getCardLimits(limits, card(limits))
  expect(found.generic_limits?.map(({ limit_amount }) => limit_amount)).toEqual([400, 900])
  // That of a merchant counts for the whole card where it comes first.
  expect([found.dailyVelocityLimit, found.monthlyVelocityLimit].map((bar) => bar?.limit_amount)).toEqual([400, 250])
  expect(found.existingVelocityFamilyLimits).toMatchObject({
    3: { month: { active: false, limit_amount: 30 }, name: 'family 3' },
    7: { day: { limit_amount: 50 }, restriction_icon: 'icon-7' },
  })
  // Families with any limit are no free ones, even where it isn't shown.
  expect(Object.keys(found.restrictionsSummary!)).toEqual(['3', '7'])
  expect(found.whitelist_mid_limits).toMatchObject([
    { mid_group_name: 'shop 1', day_limit: null, month_limit: { limit_amount: 250 } },
  ])
  expect(found.blacklist_mid_limits).toMatchObject([{ mid_group_name: 'shop 2', day_limit: null, month_limit: null }])
  expect(found.dayOfTheWeekAuthLimits).toHaveLength(1)
})

test("the company's account is nothing that the details make up", () => {
  const stored = card()
  const business = { status: 'ok', data: { gpa: [{ amount: 100 }, { amount: 120.5 }] } }
  expect(getLimitsDetailTemplateData(stored, [[limit(0, 300)], business])).toMatchObject({
    availableBalance: '100.00',
    bookedBalance: '120.50',
    pendingCharges: '20.50',
    day_limit: { limit_amount: 300 },
  })
  expect(getLimitsDetailTemplateData(stored, [[]])).not.toHaveProperty('availableBalance')
  expect(getLimitsDetailTemplateData({ ...stored, provider: 'HUBUC' }, [])).toEqual({})
})

test.each<[string, left: ZelCardLimit[] | undefined, available: string | undefined]>([
  ['as much as the day has left', [limit(2, 2000), limit(0, 400, { balance: { amount: 375.2 } })], '375.20'],
  ['as much as the month has left', [limit(0, 400), limit(2, 2000, { balance: { amount: 12 } })], '12.00'],
  ['nothing, where more than all is spent', [limit(0, 400, { balance: { amount: -3 } })], '0.00'],
  ['unknown, where only families are limited', [limit(0, 60, ofFamily(7))], undefined],
  ['unknown, without an answer', undefined, undefined],
])('what can be paid with a card: %s', (_, limits, available) => {
  expect(getCardBalances(card(), [limits])?.available_balance).toBe(available)
  expect(getCardBalances({ ...card(), provider: 'HUBUC' }, [limits])).toBeUndefined()
})
