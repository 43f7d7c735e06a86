/*
 * Lets a holder show by a photo that they have a card, and then gets it activated. The camera page
 * hands over to a handler that finds the card, takes the picture and chooses the check by
 * provider. For HUBUC the last digits are compared and the card is activated at once; for SWAN the
 * code that was read goes into a dialog, whose button starts the second half and leads to a
 * consent page. Refusals travel as objects, the other outcomes as `true` or a text. The screen is
 * checked again after the waits, as the user may have left.
 */
import './card_steps.css'
import { logError } from '../core/logging'
import type { ZelCard } from '../core/records/zel_card'
import { controller, modules } from '../core/registry'
import { adviceOn, canReachServer, say } from '../navigation/feedback'
import { feedbackModal } from '../navigation/modals'
import { getLocalizedString } from '../ui/localization'
import { loader, watchScreen } from '../ui/page'
import { destroyLottieAnimations, handleLottieAnimation } from '../ui/vector_animations'
import { controlCodeIn, lastDigitsIn, readCardPhoto } from './card_photo'
import { changeZelCardState, requestState } from './card_state'
import { findCard } from './find_card'
import { type CardId, getCardById, isCardUnactivated } from './zel_cards'

/** Why a card isn't taken: it looks like another one, unless the line or the service is the `problem`. */
interface Refusal {
  problem?: string
}
/**
 * Without a `problem` the dialog has no other cause to name, so a mismatch and an activation
 * without effect share this one object.
 */
const notRecognised: Refusal = {}

function failed(error: unknown, tag: string): Refusal {
  logError(error, tag)
  return { problem: adviceOn(error, '') }
}

/** The photo proves that the user holds the card. */
export async function photographCard(cardId: CardId): Promise<void> {
  if (!canReachServer()) return
  await controller.camera('slide:up', {
    template: 'camera_card_validation',
    id: cardId ?? undefined,
    explain: showHowToActivate,
  })
}

async function showHowToActivate(): Promise<void> {
  await feedbackModal('show', 'zel_card_camera_how_to_activate', 'center', {})
  await handleLottieAnimation('modal-zel-card-how-to-activate', 'zel-card-back')
}

export async function cameraCardValidationHandler({ dataset }: HTMLElement): Promise<void> {
  if (!canReachServer()) return
  // Taken before the first wait, so that it stands for the screen of the photo. Once it answers
  // false, nothing more is shown or opened.
  const isSameScreen = watchScreen()
  loader('show')
  try {
    // Search and camera run side by side; a failure of either ends in the catch below.
    const [card, photo] = await Promise.all([findCard(dataset.id), modules.my_camera.takePicture()])
    if (!isSameScreen()) return
    if (!card) {
      await controller.zel_card_screen('slide:right')
      return
    }
    const result = await validateZelCardActivation(photo, card, isSameScreen)
    // With "skip" the loader is left alone: the SWAN check has hidden it before opening its
    // dialog, or the user has gone.
    if (!isSameScreen() || result === 'skip') return
    loader('hide')
    if (result !== true) return await showRefusal(result)
    await showRecognition()
    if (isSameScreen()) await controller.activate_zel_card_screen('slide:right', card.id)
  } catch (error) {
    logError(error, 'CAMERA_CARD_VALIDATION_ERROR')
    if (!isSameScreen()) return
    loader('hide')
    say('failed', getLocalizedString('lang-camera-default-error'))
  }
}

/** "skip": the user goes on from the dialog with the code. */
async function validateZelCardActivation(
  photo: string,
  card: ZelCard,
  isWanted: () => boolean,
): Promise<'skip' | true | Refusal> {
  if (card.provider === 'HUBUC') return validateHubucCard(photo, card, isWanted)
  if (card.provider === 'SWAN') return validateSwanCard(photo, card, isWanted)
  // Ends in the handler's catch, so the user sees the general camera error and not a refusal.
  throw new Error(`Cards of ${card.provider} are not photographed`)
}

/**
 * Never answers `true`, since reading the code activates nothing yet: that waits until the holder
 * accepts the dialog.
 */
async function validateSwanCard(photo: string, { id }: ZelCard, isWanted: () => boolean): Promise<'skip' | Refusal> {
  try {
    const code = controlCodeIn(await readCardPhoto(photo))
    if (!isWanted()) return 'skip'
    loader('hide')
    const [title, name] = [getLocalizedString('lang-continue'), getLocalizedString('lang-continue')]
    const button = { name, event_class: 'js-on-swan-zel-card-code-accepted', data_attributes: { id } }
    // Not awaited, so that the handler can finish while the dialog is still open.
    void feedbackModal('show', 'zel_card_activation_code', 'center', { title, code, button })
    return 'skip'
  } catch (error) {
    return failed(error, 'VALIDATE_SWAN_CARD_ACTIVATION_ERROR')
  }
}

async function validateHubucCard(photo: string, card: ZelCard, isWanted: () => boolean): Promise<true | Refusal> {
  try {
    const text = await readCardPhoto(photo)
    // Nothing is activated unless the digits agree: with 1284 read from the photo, a card ending
    // in 1234 stops here. A user who has left gets the same answer, but the handler looks at the
    // screen first and doesn't show it.
    if (!isWanted() || lastDigitsIn(text) !== card.card_pan_last_four_digits) return notRecognised
  } catch (error) {
    return failed(error, 'ZEL_CARD_VALIDATE_SWA_CARD_ERROR')
  }
  try {
    return (await activateCard(card.id)) || notRecognised
  } catch (error) {
    return failed(error, 'ZEL_CARD_VALIDATE_HUBUC_CARD_ERROR')
  }
}

/** Activates the card, unless an earlier attempt has done so. False when it stays inactive. */
async function activateCard(cardId: number): Promise<boolean> {
  if (!isCardUnactivated(cardId)) return true
  const answer = await changeZelCardState(cardId, 'ACTIVE', '')
  // An answer other than `true` still counts as success if the card, looked up afresh, is active
  // by now.
  return answer === true || getCardById(cardId)?.zel_card_state === 'ACTIVE'
}

/** The page on which the holder agrees; true for a card that needs none any more. */
async function onSwanActivateCardContinue(cardId: string, control_code: string): Promise<string | true | Refusal> {
  if (!isCardUnactivated(cardId)) return true
  loader('show')
  try {
    const answer = await requestState(cardId, 'ACTIVE', control_code)
    // A missing or empty address becomes a refusal; as a bare text it would reach the caller as a
    // page to open.
    return ('consentUrl' in answer && answer.consentUrl) || notRecognised
  } catch (error) {
    return failed(error, 'ZEL_CARD_CHANGE_ZEL_CARD_STATE')
  } finally {
    loader('hide')
  }
}

export async function onSendSwanIndentifierCode(button: HTMLElement): Promise<void> {
  if (!canReachServer()) return
  const id = button.dataset.id!
  // Read before the dialog is told to hide. What stands in the field is sent, so a correction by
  // the holder counts.
  const { value } = button.closest('.feedback')!.querySelector<HTMLInputElement>('#swan-card-identifier-input')!
  const isSameScreen = watchScreen()
  void feedbackModal('hide')
  const consent = await onSwanActivateCardContinue(id, value)
  if (!isSameScreen()) return
  // The type tells the outcomes apart: an object is a refusal, `true` a card that is already
  // activated, and a text the address of the consent page.
  if (typeof consent === 'object') return showRefusal(consent)
  if (consent === true) {
    await controller.activate_zel_card_screen('slide:right', id)
    return
  }
  await showRecognition()
  try {
    if (isSameScreen()) await controller.openTabBrowser(consent)
  } catch (error) {
    logError(error, 'ZEL_CARD_CONSENT_ERROR')
    say('failed', getLocalizedString('lang-default-error'))
  }
}

/** Says that the card was recognized; resolves when the message has left again. */
async function showRecognition(): Promise<void> {
  const data = { success: true }
  // Kept and awaited later, so that the animation starts while the message is showing and is
  // destroyed only after it has gone.
  const gone = feedbackModal('show&hide', 'zel_card_verification_process_modal', 'center', data, 1190)
  void handleLottieAnimation('modal-zel-card-verification-success', 'zel-card-validation-correct')
  await gone
  void destroyLottieAnimations()
}

/** Says why the card isn't taken, and offers to take another photo. */
async function showRefusal(refusal: Refusal): Promise<void> {
  // The refusal itself is the dialog's data. It has no `success`, which is what sets it apart from
  // the message of a recognized card.
  await feedbackModal('show', 'zel_card_verification_process_modal', 'center', refusal)
  await handleLottieAnimation('modal-zel-card-verification-error', 'zel-card-validation-wrong', true)
}
