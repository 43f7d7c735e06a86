import { logError } from '../core/logging'
import { controller } from '../core/registry'
import { coverWhile, startTapped } from '../navigation/cover'
import { adviceOn, canReachServer, say } from '../navigation/feedback'
import { isPageInPageShowing, pageInPage } from '../navigation/panels'
import type { Tap } from '../navigation/routes'
import { watchVisit } from '../navigation/visits'
import { loader, watchScreen } from '../ui/page'
import { cardAction } from './card_action'
import type { CardId } from './zel_cards'

/** Opens a page of the card's platform as soon as the service has named it; rejects with what went wrong. */
async function openPage(naming: Promise<string>, tag: string): Promise<true> {
  const isWanted = watchVisit()
  try {
    const url = await naming
    // Whoever has turned back or gone elsewhere meanwhile doesn't want it any more.
    if (isWanted()) await controller.openTabBrowser(url)
    return true
  } catch (error) {
    logError(error, tag)
    throw error
  }
}

/** Where the platform gets to know the holder of a new card; a link leads back from there. */
export async function swanOauthLogin(cardId: CardId, operation: string): Promise<true> {
  loader('show')
  const naming = cardAction<{ url: string }>(cardId, 'get-onboarding-user-url', { operation })
  return openPage(
    naming.then(({ url }) => url),
    'SWAN_OAUTH_LOGIN_ERROR',
  ).finally(() => loader('hide'))
}

export async function activateSwanCard({ id }: Tap): Promise<void> {
  if (!canReachServer()) return
  const isSameScreen = watchScreen()
  try {
    await swanOauthLogin(id, 'card-activation')
  } catch (error) {
    if (isSameScreen()) say('problem', adviceOn(error, 'lang-zel-card-activation-error'))
  }
}

/** PIN and number are shown by the card's platform alone: the app never gets to see them. */
async function showSecret(cardId: CardId, action: string): Promise<true> {
  if (isPageInPageShowing()) void pageInPage('hide')
  const answer = cardAction<{ consent: { consentUrl: string } }>(cardId, action, {})
  const naming = answer.then(({ consent }) => consent.consentUrl)
  // Says what is wrong, too.
  startTapped(() => coverWhile(naming))
  return openPage(naming, 'VIEW_CARD_INFO_ERROR')
}
export const viewCardPin = (cardId: CardId): Promise<true> => showSecret(cardId, 'view-zel-card-pin')
export const viewCardInfo = (cardId: CardId): Promise<true> => showSecret(cardId, 'view-zel-card-info')

/** A failure leaves the user on the card's screen, where the button is still at hand. */
const showing = (view: (cardId: CardId) => Promise<true>) => async (button: HTMLElement) => {
  if (canReachServer()) await view(button.dataset.id).catch(() => undefined)
}
export const showZelCardPin = showing(viewCardPin)
export const showZelCardInfo = showing(viewCardInfo)
