import { apiPath } from '../core/config/global'
import { companyHeader } from '../core/current_user'
import { logError } from '../core/logging'
import type { ZelCard } from '../core/records/zel_card'
import { controller } from '../core/registry'
import { dataOf, isUnanswered } from '../core/requests/answers'
import { type Answer, apiProvider } from '../core/requests/api_provider'
import { sessionAtWork } from '../core/session_at_work'
import { say } from '../navigation/feedback'
import { getLocalizedString } from '../ui/localization'
import { currentPage, loader, watchScreen } from '../ui/page'
import { downloadUserZelCards } from './downloads'
import { getCardById, updateLocalZelCard } from './zel_cards'

const CHANGE_CARD_STATE_REASON = 'APP_USER_INTERACTION'

/** What a card's holder can ask for. */
type WantedState = Extract<ZelCard['zel_card_state'], 'ACTIVE' | 'SUSPENDED'>

/** The card as it is now, or the page on which its platform asks the holder first. */
type Changed = ZelCard | { consentUrl: string }

export async function requestState(
  cardId: number | string,
  state: WantedState,
  control_code?: string,
): Promise<Changed> {
  const path = apiPath('zelCard', cardId, 'actions', 'updateCardState')
  const body = { state, reason: CHANGE_CARD_STATE_REASON, control_code }
  return dataOf(await apiProvider.sendRequest<Answer<Changed>>('POST', path, companyHeader(), body))
}

/**
 * Asks the card's platform for another state. True when its holder has to agree first: the page for that is open, and a
 * link leads back from it. Rejects when the card stays as it was.
 */
export async function changeZelCardState(
  cardId: number | string,
  state: WantedState,
  control_code?: string,
): Promise<true | Answer<ZelCard>> {
  loader('show')
  const [session, isSameScreen] = [sessionAtWork(), watchScreen()]
  try {
    const data = await requestState(cardId, state, control_code).catch((failure) =>
      answerMissed(failure, cardId, state),
    )
    session.throwIfAborted()
    if ('consentUrl' in data) {
      // Whoever has gone elsewhere meanwhile doesn't want it any more.
      if (isSameScreen()) await controller.openTabBrowser(data.consentUrl).catch(explainMissingPage)
      return true
    }
    updateLocalZelCard(cardId, data)
    handleZelCardState(cardId, state)
    return { status: 'ok', data }
  } catch (error) {
    logError(error, 'ZEL_CARD_CHANGE_STATE_ERROR')
    throw error
  } finally {
    loader('hide')
  }
}

/** On a bad line only the answer may have been lost: nobody is told that a stolen card could not be blocked when it is. */
async function answerMissed(failure: unknown, cardId: number | string, state: WantedState): Promise<ZelCard> {
  const card = isUnanswered(failure) && (await downloadUserZelCards()) && getCardById(cardId)
  if (!card || card.zel_card_state !== state) throw failure
  return card
}

/** Says that the card stays as it was: without the platform's page its holder can't agree to the change. */
function explainMissingPage(error: unknown): void {
  logError(error, 'ZEL_CARD_CONSENT_ERROR')
  say('failed', getLocalizedString('lang-zel-card-change-state-error'))
}

/** The mark on the card, where the screen shows it. */
export function handleZelCardState(cardId: number | string, state: ZelCard['zel_card_state']): void {
  currentPage()
    .querySelector(`#zel-card-${cardId}-suspended-state`)
    ?.classList.toggle('display-n', state !== 'SUSPENDED')
}
