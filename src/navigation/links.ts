import { globalConfig } from '../core/config/global'
import { isLoggedIn } from '../core/current_user'
import { sharedHere } from '../core/late'
import { logError } from '../core/logging'
import { sessionAtWork } from '../core/session_at_work'
import type { TextKey } from '../core/text_keys'
import { getLocalizedString } from '../ui/localization'
import { loader } from '../ui/page'
import { coverWhile, startTapped } from './cover'
import { showDialog } from './feedback'
import { leadAway } from './typed_forms'
import { watchWait } from './visits'

/** A link that contains `word` is handed to `open`. */
interface LinkHandler {
  word: string
  /** Several may match: the one with the last place opens last, and its screen is what the user came for. */
  place: number
  open: (url: string) => unknown
}

const links: LinkHandler[] = []
const loggedOutLinks: ((url: string) => unknown)[] = []

export function addLinks(handlers: LinkHandler[]): void {
  links.push(...handlers)
  links.sort((one, other) => one.place - other.place)
}

/** Links that arrive while nobody is logged in; the handler answers or promises true when the link was meant for it. */
export function addLoggedOutLink(handler: (url: string) => unknown): void {
  loggedOutLinks.push(handler)
}

/** Every link of the app's scheme ends here. On the way into the app it waits until the home screen hands it back. */
export function handleOpenURL(url: string): void {
  if (!isLoggedIn()) {
    void openLoggedOut(url)
    return
  }
  const { is_ondeviceready_executing: isOnTheWay } = globalConfig
  globalConfig.url_to_handle = isOnTheWay ? url : ''
  if (isOnTheWay) return
  const session = sessionAtWork()
  // Where the session has changed meanwhile, its home screen may still be on the way.
  leadAway(() => (session.aborted ? handleOpenURL(url) : openLinked(url)))
}

async function openLinked(url: string): Promise<void> {
  const isWanted = watchWait()
  const arrival = sharedHere()
  // As after a tap: the screen on display isn't the one that its user waits for.
  startTapped(() => coverWhile(arrival))
  try {
    await arrival
  } catch (error) {
    logError(error, 'LINK_ERROR')
    return
  }
  if (isWanted()) for (const { word, open } of links) if (url.includes(word)) startTapped(() => open(url))
}

async function openLoggedOut(url: string): Promise<void> {
  const answers = await Promise.all(loggedOutLinks.map((open) => open(url)))
  if (!answers.some(Boolean)) loader('hide')
}

/** The ids in "zelvantoapp://company/12/department/34/report/56"; a link to one's own records has none. */
export function getDepartmentAndCompanyFromDeeplinkingUrl(url = ''): { department?: string; company?: string } {
  const pieces = url.split('/')
  return {
    company: url.includes('company') ? pieces[3] : undefined,
    department: url.includes('department') ? pieces[5] : undefined,
  }
}

/** For somebody who can't get where they wanted to. */
export function showWayHome(textKey: TextKey): void {
  void showDialog(getLocalizedString(textKey), undefined, {
    name: getLocalizedString('lang-gohome'),
    event_class: 'js-gohome',
  })
}

export const showContentUnavailableModal = (): void => showWayHome('lang-content-unavailable')
