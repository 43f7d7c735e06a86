import './card_screen.css'
import type { ZelCard } from '../core/records/zel_card'
import { expenseListModel, zelCardMovementsList } from '../core/state_models'
import { app_history } from '../navigation/history'
import { sideMenuController } from '../navigation/side_menu'
import { ListPlace } from '../ui/list_place'
import { my_swiper } from '../ui/my_swiper'
import { currentPage } from '../ui/page'
import { initTabs } from '../ui/tabs'
import { loadZelCardScreenDetailsTab } from './details_tab'
import { loadZelCardScreenMovementsTab } from './movements_tab'
import { hasProviderFeature } from './programmes'
import { type CardId, getCardById, getIndexOfCard, getUserCards, isCardEditable } from './zel_cards'

interface CardScreenData {
  zel_cards: ZelCard[]
  initial_card?: ZelCard
  /** The place of the card that opens. */
  active_slide: number
  first_zel_card_is_not_editable: boolean
  zel_card_description_name: string
  has_details: boolean
  shows_details: boolean
  /** The place of the month that the user comes back to. */
  month?: number
}

/** Stays when a synchronization draws the screen anew, and so does the tab. */
const cardOnDisplay = (): CardId =>
  currentPage().querySelector<HTMLElement>('.zel-card[aria-current="true"]')?.dataset.id
const isShowingDetails = (): boolean =>
  currentPage().querySelector('#detail-zel-card-tab[aria-selected="true"]') !== null

/** Of a card without limits or a balance there is nothing to tell but what it has paid. */
const hasDetails = (card?: ZelCard): boolean =>
  card !== undefined &&
  (hasProviderFeature(card.provider, 'limits') || hasProviderFeature(card.provider, 'see-card-balance'))

export const place = new ListPlace()

/** The cards as the phone has them; whoever names a new one has downloaded them before. */
export function load(cardId: CardId = cardOnDisplay(), month?: number): CardScreenData {
  const zel_cards = getUserCards()
  const initial_card = getCardById(cardId) ?? zel_cards[0]
  return {
    zel_cards,
    initial_card,
    active_slide: getIndexOfCard(initial_card),
    first_zel_card_is_not_editable: initial_card !== undefined && !isCardEditable(initial_card.id),
    zel_card_description_name: initial_card?.description ?? '',
    has_details: hasDetails(initial_card),
    shows_details: hasDetails(initial_card) && isShowingDetails(),
    month,
  }
}

export function afterRender({ initial_card, active_slide, month }: CardScreenData): void {
  sideMenuController.highlightOption('zel_card_screen')
  zelCardMovementsList.resetData()
  expenseListModel.resetData()
  if (!initial_card) return
  const page = currentPage()
  const tabs = page.querySelector<HTMLElement>('#zel-card-tab-selector')!
  const cards = page.querySelector<HTMLElement>('.cards-carousel-ads')!
  let chosen = initial_card.id
  const showTab = (opened?: number) => {
    const isOffered = hasDetails(getCardById(chosen))
    tabs.querySelector('#detail-zel-card-tab')!.classList.toggle('display-n', !isOffered)
    if (!isShowingDetails()) void loadZelCardScreenMovementsTab(chosen, place, opened)
    else if (isOffered) void loadZelCardScreenDetailsTab(chosen)
    // The card has no details to show: a tap on the other tab leads back here.
    else tabs.querySelector<HTMLElement>('#movement-zel-card-tab')!.click()
  }
  void initTabs(tabs, null, () => showTab())
  void my_swiper.initialize(cards, {
    spaceBetween: 15,
    initialSlide: active_slide,
    showContent: (slide) => {
      const id = Number(slide.dataset.id)
      // The carousel takes its start on another card than the first for a change.
      if (id === chosen) return
      chosen = id
      place.begin()
      app_history.updateArguments('zel_card_screen', id)
      markCard(cards, slide)
      showTab()
    },
  })
  showTab(month)
}

/** The chosen card is the largest, and its dot the darkest. */
function markCard(cards: HTMLElement, chosen: HTMLElement): void {
  for (const slide of cards.querySelectorAll<HTMLElement>('.swiper-slide')) {
    const isChosen = slide === chosen
    slide.classList.toggle('scaled-0100', isChosen)
    slide.classList.toggle('scaled-090', !isChosen)
    slide.ariaCurrent = String(isChosen)
    // Only the chosen card is all in sight: no key leads to the buttons of the others, beyond the edge.
    for (const control of [slide, ...slide.querySelectorAll('button')]) control.tabIndex = isChosen ? 0 : -1
    const dot = currentPage().querySelector(`#dot_zel_card_${slide.dataset.id}`)
    dot?.classList.toggle('opacity-0100', isChosen)
    dot?.classList.toggle('opacity-030', !isChosen)
  }
}
