import settings from 'virtual:settings'
import { controller } from '../core/registry'
import { getJSONFromLocalStorage } from '../core/storage'

interface CardFailure {
  response?: { data?: { message?: string; exception?: string } }
}

/** Writes to those who look after the cards what became of the last payment that the phone was told of. */
export function showAlertWithError(): void {
  const failure = getJSONFromLocalStorage<CardFailure | false>('zel_card_notification_error', false)
  if (!failure) return
  const { message = '', exception = '' } = failure.response?.data ?? {}
  const body = encodeURIComponent(message + exception)
  controller.openLinkInAppBrowser(`mailto:${settings.zel_cards.error_address}?subject=ZEL%20Card&body=${body}`)
}
