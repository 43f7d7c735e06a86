import { activeEnvironment } from '../core/config/global'
import { getCurrentHost } from '../core/current_user'
import { logError } from '../core/logging'
import type { ZelCard } from '../core/records/zel_card'
import { showFramedPage } from '../platform/framed_page'
import { getCurrentLanguage } from '../ui/localization'
import { loader } from '../ui/page'
import { cardAction } from './card_action'
import type { CardId } from './zel_cards'

const PIN_CHANGED_EVENT = 'pin_successfully_changed'
const redirectEndpoint = '/zel-card-success'

const widgetLocales: Record<string, string | undefined> = { es: 'es-ES', fr: 'fr-CA' }
export const getMqtWidgetLocale = (): string => widgetLocales[getCurrentLanguage().toLowerCase()] ?? 'en-US'

/** The token opens the field for a new PIN, and works once. */
export async function getOneTimeToken(cardId: CardId): Promise<string> {
  try {
    const { token } = await cardAction<{ token: string }>(cardId, 'get-one-time-token', {})
    return token
  } catch (error) {
    logError(error, 'ZEL_CARD_CREATING_3DS_QUESTIONS_ERROR')
    throw error
  }
}

/** The processor wants the values in this order, as they are. Nothing where the deployment has no such page. */
export function getChangePinWidgetIframeUrl(card: ZelCard, token: string): string | undefined {
  const { mqtPinWidgetHost, zelCardMqtAppId } = activeEnvironment()
  const values = {
    display_headers: 'false',
    locale: getMqtWidgetLocale(),
    one_time_token: token,
    user_token: card.zel_card_user_token,
    card_token: card.zel_card_provider_card_token,
    success_url: getCurrentHost() + redirectEndpoint,
    application_id: zelCardMqtAppId,
  }
  const query = Object.entries(values).map(([name, value]) => `${name}=${value}`)
  return mqtPinWidgetHost && `${mqtPinWidgetHost}?${query.join('&')}`
}

let stopListening = (): void => undefined

/** From now on nothing counts that the page of the card processor says. */
export function closePinWidget(): void {
  stopListening()
  stopListening = () => undefined
}

/**
 * Lets the holder type a new PIN into a page of the card processor, which alone gets to know it. `onPinSet` runs when that
 * page says that the PIN has been set.
 */
export function openPinWidget(frame: HTMLIFrameElement, card: ZelCard, token: string, onPinSet: () => void): void {
  closePinWidget()
  const address = getChangePinWidgetIframeUrl(card, token)
  if (!address) {
    loader('hide')
    frame.classList.add('display-n')
    frame.nextElementSibling?.classList.remove('display-n')
    return
  }
  // On a poor line the page may never come: its user can go back then.
  const patience = setTimeout(() => loader('hide'), activeEnvironment().timeout)
  frame.onload = () => {
    clearTimeout(patience)
    loader('hide')
  }
  stopListening = showFramedPage(frame, address, [getCurrentHost()], (message) => {
    if (message !== PIN_CHANGED_EVENT) return
    closePinWidget()
    onPinSet()
  })
}
