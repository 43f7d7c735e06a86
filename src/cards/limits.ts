import { groupBy } from 'lodash-es'
import type { ZelCard, ZelCardLimit, ZelCardMccGroup } from '../core/records/zel_card'
import { getGeneralLimits } from './general_limits'
import { type LimitBar, mapLimitToBarFormat, mapVelocities, type SpendingLimit } from './limit_bars'
import { getMccGroups } from './mcc_groups'

/** What a limit holds for: all payments of a period, or each single one. */
const VELOCITY_LIMIT = 0
const AUTH_LIMIT = 1
const DAILY_LIMIT = 0
const MONTH_LIMIT = 2
const WHITELIST_MID_LIMIT = 2
const BLACKLIST_MID_LIMIT = 3

/** What may be spent in a family of merchants. */
interface FamilyLimits {
  day?: LimitBar
  month?: LimitBar
  name?: string
  restriction_icon?: string
}
/** By the family's id, and so in its order. */
type FamilyMap = Record<number, FamilyLimits>

/** Merchants that the company allows by themselves, or forbids. */
interface MidLimits {
  limit_type: number
  mid_group_name?: string
  mid_group_image?: string
  day_limit: LimitBar | null
  month_limit: LimitBar | null
}

export interface CardLimits {
  generic_limits: LimitBar[]
  dailyVelocityLimit: LimitBar
  monthlyVelocityLimit: LimitBar
  existingVelocityFamilyLimits: FamilyMap
  /** Also the families without limits of their own, at what the whole card may spend. */
  restrictionsSummary: FamilyMap
  whitelist_mid_limits: MidLimits[]
  blacklist_mid_limits: MidLimits[]
  dayOfTheWeekAuthLimits: ZelCardLimit[]
}

const ofPeriods = <Limit extends SpendingLimit>(limits: Limit[]) => limits.filter(({ type }) => type === VELOCITY_LIMIT)

/** Those of the whole card; without one, what the company allows any card. */
function velocityLimitsOf(limits: ZelCardLimit[], window: number, limit_amount: number): [LimitBar, ...LimitBar[]] {
  const [first, ...others] = mapVelocities(
    ofPeriods(limits).filter((limit) => limit.window === window && !limit.mcc_group && limit.active),
  )
  return first ? [first, ...others] : [{ current_balance: 0, limit_amount, window, active: true }]
}

export const getDailyVelocityLimit = (limits: ZelCardLimit[]) =>
  velocityLimitsOf(limits, DAILY_LIMIT, getGeneralLimits().MAX_DAY_LIMIT_VALUE)

export const getMonthlyVelocityLimit = (limits: ZelCardLimit[]) =>
  velocityLimitsOf(limits, MONTH_LIMIT, getGeneralLimits().MAX_MONTH_LIMIT_VALUE)

export const getGenericVelocityLimits = (limits: ZelCardLimit[]): LimitBar[] =>
  mapVelocities(
    ofPeriods(limits).filter(
      ({ active, mcc_group, mcc_group_id, mid_group, mid_group_id }) =>
        active && !mcc_group && !mcc_group_id && !mid_group && !mid_group_id,
    ),
  )

/** Of several limits for the same family and period the first counts. */
export function getVelocityFamilyLimits(limits: SpendingLimit[]): FamilyMap {
  const families: FamilyMap = {}
  for (const limit of ofPeriods(limits)) {
    const { mcc_group, window } = limit
    const slot = window === DAILY_LIMIT ? 'day' : window === MONTH_LIMIT && 'month'
    if (!mcc_group || !slot) continue
    families[mcc_group.id] ??= {}
    const family = families[mcc_group.id]!
    family[slot] ??= mapLimitToBarFormat(limit)
    family.name ||= mcc_group.name
    family.restriction_icon ||= mcc_group.icon
  }
  return families
}

const fillFakeLimits = (groups: ZelCardMccGroup[], window: number, amount: number): SpendingLimit[] =>
  groups.map((mcc_group) => ({ active: true, amount, mcc_group, window, type: VELOCITY_LIMIT }))

/** The limits, and for each other family of the card's platform what the whole card may spend. */
export function getRestrictionsSummaryLimits(
  limits: ZelCardLimit[],
  monthMax: number,
  dayMax: number,
  { provider }: ZelCard,
): SpendingLimit[] {
  const limited = new Set(limits.map(({ mcc_group }) => mcc_group?.id))
  const free = getMccGroups().filter((group) => group.provider === provider && !limited.has(group.id))
  return [...limits, ...fillFakeLimits(free, DAILY_LIMIT, dayMax), ...fillFakeLimits(free, MONTH_LIMIT, monthMax)]
}

/** Only the stored card knows its merchants. */
export function getMidLimits({ limits = [] }: ZelCard): MidLimits[] {
  const ofMerchants = ofPeriods(limits).filter(({ mid_group, active }) => mid_group && active)
  return Object.values(groupBy(ofMerchants, 'mid_group_id')).map((group) => {
    const [{ limit_type, mid_group }] = group as [ZelCardLimit]
    const barOf = (window: number) => mapVelocities(group.filter((limit) => limit.window === window))[0] ?? null
    return {
      limit_type,
      mid_group_name: mid_group?.name,
      mid_group_image: mid_group?.url_image,
      day_limit: barOf(DAILY_LIMIT),
      month_limit: barOf(MONTH_LIMIT),
    }
  })
}

const getAuthLimits = (limits: ZelCardLimit[]) =>
  limits.filter(({ type, weekdays }) => type === AUTH_LIMIT && weekdays?.length)

/** What a card may spend, where and when; empty without a list of limits. */
export function getCardLimits(limits: ZelCardLimit[] | false | undefined, card: ZelCard): Partial<CardLimits> {
  if (!limits) return {}
  const [dailyVelocityLimit] = getDailyVelocityLimit(limits)
  const [monthlyVelocityLimit] = getMonthlyVelocityLimit(limits)
  const maxima = [monthlyVelocityLimit.limit_amount, dailyVelocityLimit.limit_amount] as const
  const ofMerchants = getMidLimits(card)
  return {
    generic_limits: getGenericVelocityLimits(limits),
    dailyVelocityLimit,
    monthlyVelocityLimit,
    existingVelocityFamilyLimits: getVelocityFamilyLimits(limits),
    restrictionsSummary: getVelocityFamilyLimits(getRestrictionsSummaryLimits(limits, ...maxima, card)),
    whitelist_mid_limits: ofMerchants.filter(({ limit_type }) => limit_type === WHITELIST_MID_LIMIT),
    blacklist_mid_limits: ofMerchants.filter(({ limit_type }) => limit_type === BLACKLIST_MID_LIMIT),
    dayOfTheWeekAuthLimits: getAuthLimits(limits),
  }
}
