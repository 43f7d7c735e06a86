import { notFound } from '../answers.ts'
import type { Call, Requests } from '../call.ts'
import { backToApp, escaped, page } from '../page.ts'
import { paper } from '../receipts/receipt.ts'
import type { OwnedZelCard } from '../sample/zel_cards.ts'
import { pay } from './card_payments.ts'

/** What the cards' platforms show their holders: pages that the app opens beside itself, and the field for a new PIN. */
export const cardPages: Requests = {
  'GET /sandbox/cards/:id/:step': (call) => {
    const card = call.state.zel_cards.find((one) => one.id === Number(call.params.id))
    const step = steps[call.params.step ?? '']
    if (!card || !step) throw notFound()
    return step(card, call)
  },

  'GET /sandbox/pages/pin-widget': (call) => {
    const { one_time_token, user_token, card_token, success_url } = call.query
    const isKnown = call.state.zel_cards.some(
      (card) =>
        card.zel_card_user_token === user_token &&
        card.zel_card_provider_card_token === card_token &&
        one_time_token === `once-${card.id}`,
    )
    if (!isKnown || !/^https?:\/\/[^/]+\/zel-card-success$/.test(success_url))
      return page('PIN', ['<p>Este enlace ya no vale.</p>'])
    return page('Nuevo PIN', [
      `<form data-next action="${escaped(success_url)}">`,
      '<label>Cuatro cifras <input inputmode="numeric" pattern="[0-9]{4}" maxlength="4" required autofocus></label>',
      '<p><button class="button">Guardar</button></p></form>',
    ])
  },
  /** Inside the widget's frame: it tells the app around it. */
  'GET /zel-card-success': () =>
    page('PIN guardado', ['<script>parent.postMessage("pin_successfully_changed", "*")</script>']),
}

const steps: Record<string, (card: OwnedZelCard, call: Call) => unknown> = {
  onboarding: ({ id }) =>
    page('Alta de la tarjeta', [
      '<p>Hemos comprobado su identidad.</p>',
      backToApp('Continuar en la aplicación', `zel-card-activate-card/${id}`),
      failure,
    ]),
  activation: (card) => consent('Activar la tarjeta', card, 'activated'),
  activated: (card) => active(card, 'zel-card-activated-successfully'),
  reactivation: (card) => consent('Reactivar la tarjeta', card, 'reactivated'),
  reactivated: (card) => active(card, 'zel-card-resumed-successfully'),
  pin: ({ id }) =>
    page('PIN de la tarjeta', [`<p>${String((id * 7919) % 10_000).padStart(4, '0')}</p>`, backToApp('Volver', '')]),
  number: (card) => page('Número de la tarjeta', [`<p>${numberOf(card)}</p>`, backToApp('Volver', '')]),
  /** Where its holder can pay with it. */
  shop: ({ id }) =>
    page('Café Central', [
      '<p>Dos menús del día: 24,80 €</p>',
      `<p><a class="button" data-next href="/sandbox/cards/${id}/paid">Pagar con la tarjeta</a></p>`,
    ]),
  paid(card, { state }) {
    const isUsable = card.zel_card_state === 'ACTIVE' && card.onboarding_completed
    if (isUsable) pay(state, card, 24.8, 'CAFE CENTRAL')
    return page('Café Central', [isUsable ? '<p>Gracias por su visita.</p>' : '<p>Tarjeta rechazada.</p>'])
  },
  /** To be photographed. SWAN prints a control code above the number. */
  'back.png': (card) => {
    const code = card.provider === 'SWAN' ? [card.control_code, ''] : []
    const lines = ['ZEL CARD', '', ...code, numberOf(card), 'CADUCA 09/29   CVV 418']
    return new Response(new Uint8Array(paper(lines)), { headers: { 'content-type': 'image/png' } })
  },
}

const failure = backToApp('Algo ha fallado', 'zel-card-generic-error/lang-error', 'quiet')

const numberOf = ({ card_pan_last_four_digits }: OwnedZelCard) => `5167 2204 9913 ${card_pan_last_four_digits}`

const consent = (title: string, { id, description }: OwnedZelCard, next: string) =>
  page(title, [
    `<p>¿Es suya la tarjeta «${escaped(description)}»?</p>`,
    `<p><a class="button" data-next href="/sandbox/cards/${id}/${next}">Sí, confirmar</a></p>`,
    failure,
  ])

function active(card: OwnedZelCard, word: string): Response {
  card.zel_card_state = 'ACTIVE'
  return page('Tarjeta activa', [backToApp('Volver a la aplicación', `${word}/${card.id}`)])
}
