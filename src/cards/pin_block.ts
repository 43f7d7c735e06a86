import type { ZelCard } from '../core/records/zel_card'
import { dayjs } from '../ui/dates'

/** After wrong PINs a card rests until the moment that its platform names, in UTC. */
export const isSwanCardBlockedForPinAttempts = (card: ZelCard): boolean =>
  card.zel_card_state_reason === 'CARD_PIN_RETRY_WAITING_FOR_ACTIVATION' &&
  dayjs().isBefore(dayjs.utc(card.zel_card_pin_request_timestamp ?? null))
