import { feedbackModal } from '../navigation/modals'
import { pageInPage } from '../navigation/panels'

/** Asks how much money a card that is paid in advance shall get. */
export async function onAddBalanceToCard({ dataset }: HTMLElement): Promise<void> {
  pageInPage('hide')
  await feedbackModal('show', 'zel_card_add_balance_to_card_modal', 'center', { zel_card_id: dataset.id })
}
