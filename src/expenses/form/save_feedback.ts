import { androidVersionLowerThan } from '../../core/android_version'
import { globalConfig } from '../../core/config/global'
import { isDelegatedSession } from '../../core/current_user'
import { modules } from '../../core/registry'
import type { TextKey } from '../../core/text_keys'
import { type Message, say } from '../../navigation/feedback'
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

/** In the middle, under the app's own sign. */
function tell(keys: (TextKey | '')[], message: Message = 'note', time = LONG): void {
  const title = safeMarkup(
    '<span class="icon-zelvanto font-size-m color-w-0100" role="img" aria-label="Zelvanto"></span>',
  )
  say(message, keys.flatMap((key) => (key ? getLocalizedString(key) : [])).join(' '), {
    title,
    time,
    position: 'center',
  })
}

/**
 * `id` as it was before the save: empty for a new expense. `resultOK`: the server has it. Of a picture whose signature is
 * still on its way nothing is said.
 */
export async function saveTicketFeedback(
  id: string | undefined,
  typeId: number,
  resultOK: boolean,
  oldStatusId: number,
  newStatusId: number,
  isSigned = true,
): Promise<void> {
  const kind = typeId === types.factura ? 'bill' : 'ticket'
  const signed = isSigned ? (`lang-${kind}-is-signed` as const) : ''
  const notSigned = `lang-${kind}-is-not-signed` as const
  const isConfirmed = resultOK && newStatusId === status.confirmado
  if (!id) {
    const saved = `lang-save-${kind}-ok` as const
    if (!isConfirmed) return tell([saved, notSigned])
    return showNewTicketAnimation(signed) ? undefined : tell([saved, signed], 'done', SHORT)
  }
  const updated = `lang-update-${kind}-ok` as const
  const wasPending = oldStatusId === status.pendiente
  if (!resultOK) return tell(wasPending ? [updated, notSigned] : [`lang-${kind}-locally-saved`])
  const isFromRobot = comesFromAnRobotExpense()
  const wasIncomplete = [status.expense_zel_card_no_photo, status.robot_no_category].includes(oldStatusId)
  const isCompleted = isFromRobot || (wasIncomplete && isConfirmed)
  if (isCompleted && showNewTicketAnimation(isFromRobot ? '' : signed)) return undefined
  if (!isConfirmed) return tell([updated, notSigned])
  return tell(wasPending ? [updated, signed] : [updated], 'done', SHORT)
}

export async function saveAllowanceFeedback(
  id: string | undefined,
  categoryId: number,
  resultOK: boolean,
  oldStatusId: number,
  newStatusId: number,
  isSigned = true,
): Promise<void> {
  const allowance = await modules.allowanceRepository.getAllowanceById(categoryId)
  const saved = id ? 'lang-update-allowance-ok' : 'lang-save-allowance-ok'
  if (!allowance?.photo) {
    if (resultOK) return tell([saved], 'done')
    return tell([id ? 'lang-allowance-locally-updated' : 'lang-allowance-locally-saved'])
  }
  const wasPending = oldStatusId === status.pendiente
  if (id && !resultOK && !wasPending) return tell(['lang-allowance-locally-saved'])
  if (!resultOK || newStatusId !== status.confirmado) return tell([saved, 'lang-ticket-is-not-signed'])
  return tell([saved, isSigned && (!id || wasPending) ? 'lang-ticket-is-signed' : ''], 'done', SHORT)
}

export async function saveMileageFeedback(id: string | undefined, resultOK: boolean): Promise<void> {
  const word = wordForMileage()
  if (!resultOK) return tell([`lang-${word}-locally-${id ? 'updated' : 'saved'}`])
  const body = getLocalizedString(`lang-${id ? 'update' : 'save'}-${word}-ok`)
  return say('done', body, { time: SHORT })
}

export function saveExpenseErrorFeedback(typeId: number): void {
  const body = getLocalizedString(`lang-save-${wordFor(typeId)}-error`)
  // A drive's stays as long as toasts usually do.
  say('failed', body, { time: typeId === types.km ? 2000 : SHORT })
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
