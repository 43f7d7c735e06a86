import { apiPath } from '../core/config/global'
import { companyHeader } from '../core/current_user'
import { dataOf } from '../core/requests/answers'
import { type Answer, apiProvider } from '../core/requests/api_provider'
import type { CardId } from './zel_cards'

/** Has the service do something with a card, which it passes on to the card's platform. */
export async function cardAction<T>(cardId: CardId, action: string, body?: object): Promise<T> {
  const path = apiPath('zelCard', String(cardId), 'actions', action)
  return dataOf(await apiProvider.sendRequest<Answer<T>>('POST', path, companyHeader(), body))
}
