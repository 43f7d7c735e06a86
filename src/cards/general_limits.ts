import { getJSONFromLocalStorage, saveJSONInLocalStorage } from '../core/storage'

const key = 'zel_card_general_limits'

/** In the company's currency. */
const byDefault = { MAX_MONTH_LIMIT_VALUE: 3000, MAX_DAY_LIMIT_VALUE: 600 }

/** What a card may spend that has no such limit of its own. */
export const getGeneralLimits = () => getJSONFromLocalStorage(key, byDefault)

export const storeGeneralLimits = (month?: number | null, day?: number | null): void =>
  saveJSONInLocalStorage(
    {
      MAX_MONTH_LIMIT_VALUE: month ?? byDefault.MAX_MONTH_LIMIT_VALUE,
      MAX_DAY_LIMIT_VALUE: day ?? byDefault.MAX_DAY_LIMIT_VALUE,
    },
    key,
  )
