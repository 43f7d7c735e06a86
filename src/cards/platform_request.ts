/*
 * Sends an action for a card to its platform by way of the service, and hands back the answer with
 * its data unpacked.
 */
import { apiPath } from '../core/config/global'
import { companyHeader } from '../core/current_user'
import type { ZelCard } from '../core/records/zel_card'
import { dataOf } from '../core/requests/answers'
import { type Answer, apiProvider } from '../core/requests/api_provider'
import { withParams } from '../core/requests/with_params'
import { getZelCardBusinessToken } from './programmes'

/** Asks a card's platform by way of the company's account there, whose token the service wants twice. */
export async function askPlatform<T>(
  method: string,
  card: ZelCard,
  action: string,
  params?: Record<string, unknown>,
): Promise<Answer<T>> {
  const business = getZelCardBusinessToken(card)
  // Encoded for the path only, where a slash in the token would start a new segment; the header
  // carries it unchanged.
  const path = apiPath('zelCard', 'business', encodeURIComponent(business), 'actions', action)
  const headers = { ...companyHeader(), business }
  const answer = await apiProvider.sendRequest<Answer<T>>(method, withParams(path, params), headers)
  return { ...answer, data: dataOf(answer) }
}
