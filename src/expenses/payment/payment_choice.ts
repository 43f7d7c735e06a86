import { features } from '../../core/features'
import type { Card } from '../../core/records/card'
import type { PaymentMethod } from '../../core/records/payment_method'
import { modules } from '../../core/registry'
import { keepInState } from '../../core/state_models'
import { feedbackModal, isFeedbackShowing } from '../../navigation/modals'
import { loadPartialTemplate } from '../../ui/templates'
import { entered, fill, guessTheForm, inputNamed } from '../form_inputs'
import { getPaymentMethodByIds } from './payment_method_rules'
import { getPaymentMethodById } from './payment_methods'

/** A method of the form, or of the dialog that lists those without a button. */
export function paymentMethodClickEventHandler({ dataset }: HTMLElement): void {
  const form = guessTheForm()
  const method = getPaymentMethodById(dataset.value)
  if (!form || !method) return
  const isSecondTap = entered(form, 'payment_method_id') === String(method.id)
  fill(form, { payment_method_id: method.id, payment_method: method.name })
  keepInState(inputNamed(form, 'payment_method')!, String(method.id))
  showMethod(form, method)
  const asksForCard = chooseCard(form, method, isSecondTap)
  if (!asksForCard && isFeedbackShowing()) void feedbackModal('hide')
}

/** Marks its button, or names it below when it has none. */
function showMethod(form: HTMLElement, method: PaymentMethod): void {
  const buttons = [...form.querySelectorAll<HTMLElement>('[data-payment-method]')]
  const chosen = buttons.find(({ dataset }) => dataset.value === String(method.id))
  const others = form.querySelector<HTMLElement>('[data-payment-method-others]')
  for (const button of buttons) mark(button, button === chosen)
  if (others) mark(others, !chosen)
  show(form, '#other_pm_container', 'payment_method_label', chosen ? undefined : method)
}

function mark(button: HTMLElement, isSelected: boolean): void {
  button.classList.toggle('selected', isSelected)
  button.ariaChecked = String(isSelected)
}

function show(form: HTMLElement, selector: string, template: string, data: object | undefined): void {
  const box = form.querySelector(selector)
  box?.classList.toggle('display-n', !data)
  if (box && data) loadPartialTemplate(template, box, data)
}

/** Takes the user's only bank card, or asks which one has paid, and then returns true. A second tap always asks. */
function chooseCard(form: HTMLElement, method: PaymentMethod, isSecondTap: boolean): boolean {
  if (!inputNamed(form, 'card_id')) return false
  const takesCard = method.is_card && features.hasFeature(features.FEATURE_CARDS)
  const selected_card = entered(form, 'card_id')
  const cards = takesCard ? modules.userController.getUserCards(selected_card) : []
  if (cards.length > 1 || (cards.length === 1 && isSecondTap)) {
    const data = { cards: modules.userController.getUserCards(), selected_card }
    void feedbackModal('show', 'credit_card_selector', 'center', data)
    return true
  }
  setCard(form, cards[0])
  return false
}

function setCard(form: HTMLElement, card?: Card): void {
  fill(form, { card_id: card?.id })
  keepInState(inputNamed(form, 'card_id')!, String(card?.id ?? ''))
  show(form, '#card-selector-container', 'bank_card_label', card)
}

export function otherPaymentMethodsClickEventHandler({ dataset }: HTMLElement): void {
  const form = guessTheForm()
  if (!form) return
  const available = dataset.availablePaymentMethodsIds?.split(',') ?? []
  const methods = getPaymentMethodByIds(dataset.paymentMethodsIds?.split(',') ?? [])
  void feedbackModal('show', 'payment_method', 'center', {
    payment_method_id: entered(form, 'payment_method_id'),
    active_payment_methods: methods.map((method) => ({
      ...method,
      isAvailable: available.includes(String(method.id)),
    })),
  })
}

/** A card of the user's, or "another": then the method stands alone. */
export function creditCardSelectionHandler({ dataset }: HTMLElement): void {
  const form = guessTheForm()
  if (!form) return
  setCard(
    form,
    modules.userController.getUserCards().find(({ id }) => String(id) === dataset.value),
  )
  void feedbackModal('hide')
}
