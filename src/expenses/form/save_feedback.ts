import { androidVersionLowerThan } from '../../core/android_version'
import { globalConfig } from '../../core/config/global'
import { isDelegatedSession } from '../../core/current_user'
import { modules } from '../../core/registry'
import type { TextKey } from '../../core/text_keys'
import { feedbackModal, isAsking } from '../../navigation/modals'
import { getLocalizedString } from '../../ui/localization'
import { loader } from '../../ui/page'
import { safeMarkup } from '../../ui/templates'
import { destroyLottieAnimations, handleLottieAnimation } from '../../ui/vector_animations'
import { comesFromAnRobotExpense } from '../external_source'
import { wordFor, wordForMileage } from '../labels'

const { types, status } = globalConfig.tickets

/** How long messages stay, in ms; the long time is for those that leave the user something to do. */
const [SHORT, LONG] = [1000, 5000]

const show = (position: 'top' | 'center', look: object, milliseconds?: number) =>
  feedbackModal('show&hide', 'no_button_feedback', position, { color_class: 'color-w-0100', ...look }, milliseconds)

const say = (keys: TextKey[], background_color_class = 'bg-c-2', milliseconds = LONG) => {
  const title = safeMarkup(
    '<span class="icon-zelvanto font-size-m color-w-0100" role="img" aria-label="Zelvanto"></span>',
  )
  const body = keys.map((key) => getLocalizedString(key)).join(' ')
  return show('center', { title, body, background_color_class }, milliseconds)
}

/** `id` as it was before the save: empty for a new expense. `resultOK`: the server has it. */
export async function saveTicketFeedback(
  id: string | undefined,
  typeId: number,
  resultOK: boolean,
  oldStatusId: number,
  newStatusId: number,
): Promise<unknown> {
  const kind = typeId === types.factura ? 'bill' : 'ticket'
  const [signed, notSigned] = [`lang-${kind}-is-signed`, `lang-${kind}-is-not-signed`] as const
  const isConfirmed = resultOK && newStatusId === status.confirmado
  if (!id) {
    const saved = `lang-save-${kind}-ok` as const
    if (!isConfirmed) return say([saved, notSigned])
    return showNewTicketAnimation(signed) || say([saved, signed], 'bg-c-1', SHORT)
  }
  const updated = `lang-update-${kind}-ok` as const
  const wasPending = oldStatusId === status.pendiente
  if (!resultOK) return say(wasPending ? [updated, notSigned] : [`lang-${kind}-locally-saved`])
  const isFromRobot = comesFromAnRobotExpense()
  const wasIncomplete = [status.expense_zel_card_no_photo, status.robot_no_category].includes(oldStatusId)
  const isCompleted = isFromRobot || (wasIncomplete && isConfirmed)
  if (isCompleted && showNewTicketAnimation(isFromRobot ? '' : signed)) return undefined
  if (!isConfirmed) return say([updated, notSigned])
  return say(wasPending ? [updated, signed] : [updated], 'bg-c-1', SHORT)
}

export async function saveAllowanceFeedback(
  id: string | undefined,
  categoryId: number,
  resultOK: boolean,
  oldStatusId: number,
  newStatusId: number,
): Promise<unknown> {
  const allowance = await modules.allowanceRepository.getAllowanceById(categoryId)
  const saved = id ? 'lang-update-allowance-ok' : 'lang-save-allowance-ok'
  if (!allowance?.photo) {
    if (resultOK) return say([saved], 'bg-c-1')
    return say([id ? 'lang-allowance-locally-updated' : 'lang-allowance-locally-saved'])
  }
  const wasPending = oldStatusId === status.pendiente
  if (id && !resultOK && !wasPending) return say(['lang-allowance-locally-saved'])
  if (!resultOK || newStatusId !== status.confirmado) return say([saved, 'lang-ticket-is-not-signed'])
  return say(!id || wasPending ? [saved, 'lang-ticket-is-signed'] : [saved], 'bg-c-1', SHORT)
}

export async function saveMileageFeedback(id: string | undefined, resultOK: boolean): Promise<unknown> {
  const word = wordForMileage()
  if (!resultOK) return say([`lang-${word}-locally-${id ? 'updated' : 'saved'}`])
  const body = getLocalizedString(`lang-${id ? 'update' : 'save'}-${word}-ok`)
  return show('top', { body, background_color_class: 'bg-c-1' }, SHORT)
}

export function saveExpenseErrorFeedback(typeId: number): void {
  const body = getLocalizedString(`lang-save-${wordFor(typeId)}-error`)
  // A drive's stays as long as toasts usually do.
  void show('top', { body, background_color_class: 'bg-c-3' }, typeId === types.km ? undefined : SHORT)
}

/** A small celebration, with a text key below it; false where there is none. */
export function showNewTicketAnimation(message: TextKey | ''): boolean {
  if (isAsking() || isDelegatedSession() || androidVersionLowerThan('9.0')) return false
  loader('hide')
  const texts = { title: 'lang-perfect', subtitle: message }
  void feedbackModal('show&hide', 'animation_success_modal', 'fullscreen', texts, 3000).then(destroyLottieAnimations)
  const scenes = ['barco', 'ovni', 'coche', 'cohete']
  void handleLottieAnimation('animation-container', scenes[Math.floor(Math.random() * scenes.length)]!)
  return true
}
