import { isDelegatedSession } from '../core/current_user'
import { delegationFolder } from '../core/files/account'
import { readList } from '../core/files/read_list'
import { logError } from '../core/logging'
import type { Expense } from '../core/records/expense'
import { networkInfoProvider } from '../core/requests/network_info'
import { sessionAtWork } from '../core/session_at_work'
import type { TextKey } from '../core/text_keys'
import { askBefore } from '../navigation/feedback'
import { type FeedbackButton, isFeedbackShowing } from '../navigation/modals'
import { getLocalizedString } from '../ui/localization'
import { type Colleague, forgetColleague, knownColleagues } from './colleagues'

/** How many expenses the server doesn't have yet: in the session at work, or of a colleague whom the user has acted for. */
export async function countWaiting(colleague?: Colleague): Promise<number> {
  const expenses = await readList<Expense>(colleague ? `${delegationFolder(colleague)}/tickets` : 'tickets')
  return expenses.filter(({ unsync }) => unsync).length
}

export const askAboutWaiting = (
  name: string,
  count: number,
  goOn: FeedbackButton,
  cancel?: TextKey,
): Promise<unknown> =>
  askBefore(
    getLocalizedString('lang-warning'),
    getLocalizedString('lang-colleague-expenses', '', { name, count }),
    goOn,
    cancel,
  )

let isReminding = false

/** Tells the user what they have made for colleagues and the server still lacks, and offers to send it. */
export async function remindOfColleagues(): Promise<void> {
  if (isReminding) return
  isReminding = true
  try {
    await remind()
  } catch (error) {
    logError(error, 'AuthController.delegatedLogout')
  } finally {
    isReminding = false
  }
}

async function remind(): Promise<void> {
  if (isDelegatedSession() || !networkInfoProvider.isOnline()) return
  const session = sessionAtWork()
  for (const colleague of knownColleagues()) {
    const count = await countWaiting(colleague)
    // The user reads one thing after the other.
    while (isFeedbackShowing() && !session.aborted) await new Promise((resolve) => setTimeout(resolve, 200))
    if (session.aborted) return
    if (count === 0) forgetColleague(colleague)
    else void askToSend(colleague, count)
  }
}

const askToSend = ({ name, ...ids }: Colleague, count: number): Promise<unknown> =>
  askAboutWaiting(
    name,
    count,
    {
      name: getLocalizedString('lang-sync'),
      data_attributes: { ruta: 'sendForColleague', payload: JSON.stringify(ids) },
    },
    'lang-remind-later',
  )
