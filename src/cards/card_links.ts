import { isDelegatedSession } from '../core/current_user'
import { logError } from '../core/logging'
import type { ZelCard } from '../core/records/zel_card'
import { controller } from '../core/registry'
import { beginWait, endWait, uncover } from '../navigation/cover'
import { adviceOn, say } from '../navigation/feedback'
import { showContentUnavailableModal } from '../navigation/links'
import { beginVisit } from '../navigation/visits'
import { findText } from '../ui/localization'
import { loader } from '../ui/page'
import { downloadUserZelCards } from './downloads'
import { findCard } from './find_card'
import { photographCard } from './photo_check'

const lastPiece = (url: string) => url.slice(url.lastIndexOf('/') + 1)

const isPhysical = (card: ZelCard) => card.zel_card_type === 0

/** The platform has changed the card: the phone asks for it anew, and goes on unless its user has gone elsewhere meanwhile. */
async function withNewCards(tag: string, goOn: (areNew: boolean) => Promise<unknown>): Promise<void> {
  const isWanted = beginVisit()
  beginWait()
  try {
    const areNew = await downloadUserZelCards()
    if (isWanted()) await goOn(areNew)
  } catch (error) {
    endWait()
    uncover()
    logError(error, tag)
  }
}

export const handleResumeZelCardRedirect = (url: string): Promise<void> =>
  withNewCards('ZEL_CARD_DEEPLINKING_REDIRECTION_ERROR', async (areNew) => {
    await controller.zel_card_screen('slide_up', lastPiece(url))
    // Without new data the card still looks as before.
    if (!areNew) say('problem', adviceOn(undefined, 'lang-server-unavailable'))
  })

export const handleActivatedZelCardRedirect = (url: string): Promise<void> =>
  withNewCards('ZelCardController.handleActivatedZelCardRedirect', () =>
    controller.activate_zel_card_screen('slide:right', lastPiece(url)),
  )

/** The platform knows the holder; a card that can be held is photographed next. */
export async function handleActivationAfterOauthRedirect(url: string): Promise<void> {
  const isWanted = beginVisit()
  beginWait()
  const card = await findCard(lastPiece(url))
  if (!isWanted()) return
  endWait()
  uncover()
  if (card && isPhysical(card)) await photographCard(card.id)
  else await controller.activate_zel_card_screen('slide:right', lastPiece(url))
}

export function genericZelCardError(url: string): void {
  say('problem', findText(lastPiece(url) || 'lang-default-error'), { time: 2000 })
}

/** The pages of the cards' platforms lead back into the app with these words, and a card's id behind the last slash. */
const ways: [word: string, open: (url: string) => unknown][] = [
  ['zel-card-resumed-successfully', handleResumeZelCardRedirect],
  ['zel-card-activate-card', handleActivationAfterOauthRedirect],
  ['zel-card-activated-successfully', handleActivatedZelCardRedirect],
  ['zel-card-generic-error', genericZelCardError],
]

/** Whoever acts for the holder of a card gets to see neither it nor its PIN. */
export async function handleZelCardRedirect(url: string): Promise<void> {
  loader('hide')
  if (isDelegatedSession()) return showContentUnavailableModal()
  const [, open] = ways.find(([word]) => url.includes(word)) ?? []
  await open?.(url)
}
