import '../session.css'
import { activeEnvironment } from '../../core/config/global'
import { logError } from '../../core/logging'
import type { User } from '../../core/records/user'
import { adviceOn, say } from '../../navigation/feedback'
import { popTycModal } from '../../navigation/modals'
import { addHelpers } from '../../ui/templates'
import { type LegalTextName, legalHelpers, loadLegalText } from './legal'
import type { SignUpForm } from './sign_up_form'

addHelpers(legalHelpers)

/** A registered user who has not accepted yet, or whoever is signing up. */
type TermsPayload = (User & { sameUser: boolean }) | SignUpForm

/** What goes back to the sign-up form: passwords don't lie about in the markup, they are typed again. */
export const withoutPasswords = ({ password, password2, ...form }: SignUpForm): SignUpForm => form

/** The screen asks for the acceptance of the privacy policy and the terms of use. */
export const load = (payload: TermsPayload) => ({ ...payload, back: withoutPasswords(payload as SignUpForm) })

/** A link opens one of the legal texts, in the language of the host's country; the buttons in the text close it. */
async function toggleLegalText(control: HTMLElement, text: 'pop_modal' | 'tyc_modal'): Promise<void> {
  if (control.closest('.js-pop-tyc-modal')) {
    await popTycModal('hide')
    return
  }
  const isFrench = activeEnvironment().country?.toLowerCase() === 'fr'
  const name: LegalTextName = isFrench ? `${text}_fr` : text
  try {
    await loadLegalText(name)
    // Whoever has gone back meanwhile no longer wants to read it.
    if (control.isConnected) await popTycModal('show', name, 'center')
  } catch (error) {
    logError(error, 'LEGAL_TEXT_ERROR')
    say('problem', adviceOn(error, 'lang-default-error'))
  }
}

export const popModalEventHandler = (control: HTMLElement): Promise<void> => toggleLegalText(control, 'pop_modal')
export const tycModalEventHandler = (control: HTMLElement): Promise<void> => toggleLegalText(control, 'tyc_modal')
