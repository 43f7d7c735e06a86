import { groupBy } from 'lodash-es'
import { getActiveCompanyId } from '../core/current_user'
import { logError } from '../core/logging'
import type { ZelCard, ZelCardMovement } from '../core/records/zel_card'
import { modules } from '../core/registry'
import { sessionAtWork } from '../core/session_at_work'
import { zelCardMovementsList } from '../core/state_models'
import { adviceOn } from '../navigation/feedback'
import { app_history } from '../navigation/history'
import { dayjs } from '../ui/dates'
import type { ListPlace } from '../ui/list_place'
import { my_swiper } from '../ui/my_swiper'
import { currentPage } from '../ui/page'
import { loadPartialTemplate } from '../ui/templates'
import { checkBalances } from './balance_check'
import {
  getZelCardMovementsFromFile,
  getZelCardMovementsWithAssociatedExpense,
  type MovementWithExpense,
  saveZelCardMovements,
} from './movement_store'
import { askPlatform } from './platform_request'
import { fillTab } from './tab_area'
import type { CardId } from './zel_cards'

/**
 * What a card has paid, month by month, each payment with the expense that it belongs to. Who comes back to one of the
 * months finds their place in it.
 */
export const loadZelCardScreenMovementsTab = (cardId: CardId, place: ListPlace, month?: number): Promise<void> =>
  fillTab(cardId, 'ZEL_CARD_LOADING_MOVEMENTS_TAB_ERROR', async (card) => {
    let problem: string | undefined
    const movements = await movementsOf(card).catch(async (error) => {
      logError(error, 'ZEL_CARD_GETTING_MOVEMENTS_ERROR')
      // Whoever comes back to the card asks again.
      zelCardMovementsList.setData(undefined, String(card.id))
      const stored = await getZelCardMovementsFromFile(card.id)
      // An empty list would say that nothing has been paid.
      if (stored.length === 0) throw error
      problem = adviceOn(error, 'lang-default-error')
      return stored
    })
    const joined = await getZelCardMovementsWithAssociatedExpense(movements, card.id)
    return (area) => renderMovementsTab(area, joined, card, place, month, problem)
  })

/** Each card is asked for once in a visit of the screen, however often its user comes back to it. */
function movementsOf(card: ZelCard): Promise<ZelCardMovement[]> {
  const key = String(card.id)
  const movements = zelCardMovementsList.getData(key) ?? getZelCardMovements(card)
  zelCardMovementsList.setData(movements, key)
  return movements
}

/** As the card's platform has them now. */
async function getZelCardMovements(card: ZelCard): Promise<ZelCardMovement[]> {
  const session = sessionAtWork()
  const { data } = await askPlatform<ZelCardMovement[] | null | undefined>('POST', card, 'get-transactions', {
    card_token: card.zel_card_provider_card_token,
    paginate: false,
  })
  session.throwIfAborted()
  const movements = data ?? (await getZelCardMovementsFromFile(card.id))
  saveZelCardMovements(movements, card.id)
  void checkBalances(movements, card)
  return movements
}

const dayOf = ({ mov_date }: ZelCardMovement) => mov_date.slice(0, 10)

/** Opens with the newest month, or with the one that the user comes back to. */
async function renderMovementsTab(
  area: HTMLElement,
  movements: MovementWithExpense[],
  card: ZelCard,
  place: ListPlace,
  month?: number,
  problem?: string,
): Promise<void> {
  if (movements.length === 0) {
    loadPartialTemplate('zel_card_no_movements_screen', area, {})
    return
  }
  const dates = movements.map(({ mov_date }) => mov_date).sort()
  // One without a date stands in the newest month, where it is seen.
  const byMonth = groupBy(movements, ({ mov_date }) => (mov_date || dates.at(-1) || dayjs().format()).slice(0, 7))
  const months = Object.keys(byMonth).sort()
  const opened = month !== undefined && month in months ? month : months.length - 1
  loadPartialTemplate('zel_card_list_of_expenses_tab', area, { months, opened, problem })

  const list = area.querySelector<HTMLElement>('#list_of_movements')!
  const company_currency = modules.companyRepository.getCompanyCurrencyCode(getActiveCompanyId())
  const page = currentPage()
  const showMonth = (index: number) => {
    const month = months[index]!
    if (list.dataset.month === month) return
    list.dataset.month = month
    loadPartialTemplate('list_of_zel_card_movements', list, {
      movements: groupBy(byMonth[month], dayOf),
      company_currency,
      zelCard: card,
    })
    app_history.updateArguments('zel_card_screen', card.id, index)
    // From its newest day on.
    page.scrollTop = Math.min(page.scrollTop, area.offsetTop)
  }
  showMonth(opened)
  if (month !== undefined) place.bringBackLate(page)
  await my_swiper.initialize(area.querySelector<HTMLElement>('.months')!, {
    spaceBetween: 15,
    initialSlide: opened,
    showContent: (_, index) => showMonth(index),
  })
}
