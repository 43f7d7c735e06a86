import isEqual from 'lodash-es/isEqual'
import omit from 'lodash-es/omit'
import { apiPath, globalConfig } from '../core/config/global'
import { getActiveCompanyId, getCurrentUser } from '../core/current_user'
import { file_manager } from '../core/files/file_manager'
import { logError } from '../core/logging'
import type { Expense } from '../core/records/expense'
import { type Answer, apiProvider } from '../core/requests/api_provider'
import { App, type OlderFailure } from '../core/requests/older_requests'
import { logout } from '../core/requests/session_sockets'
import { socket } from '../core/socket'
import { getStringFromLocalstorage, saved, saveLastSyncDate } from '../core/storage'
import { Store } from '../core/store'
import { app_history } from '../navigation/history'
import { feedbackModal, notificationModal } from '../navigation/modals'
import { sideMenuController } from '../navigation/side_menu'
import { getLocalizedString } from '../ui/localization'
import { loader } from '../ui/page'
import { appStatusManager } from '../ui/status_store'
import { noteAccountOnPhone } from './account_data'
import { runDownloads } from './downloads'
import { runSteps } from './steps'
import { adoptLostAnswers, changeExpense, chooseUploads, isLocal, storedAs } from './unsent_expenses'
import { type Send, sendExpense, uploadExpense } from './upload'

/** Reads the user again and stores it; rejects with the code "NO_APP_COMPANIES" when no company is open to the app. */
export const reloadUser = socket<() => Promise<unknown>>(async () => undefined)
/** Tells a user without such a company why the session has ended. */
export const showWithoutCompanyFeedback = socket<() => unknown>(() => undefined)

/** A push message about a card expense; it opens that expense instead of home. */
const CARD_NOTIFICATION = 1

const openHome = (animation?: string) => app_history.callControllerMethod('home', [animation])

/** Brings phone and server into line. */
export class SyncController {
  #last: Promise<void> = Promise.resolve()

  /** Asks the server whether the phone is up to date, and synchronizes when it is not. */
  async lastSync(): Promise<void> {
    const last_sync_at = getStringFromLocalstorage('last_sync_at')
    const question = { app_version: globalConfig.app_version, ...(last_sync_at ? { last_sync_at } : {}) }
    app_history.savePendingMethod('lastSync')
    loader('show')
    try {
      const answer = await App.cargarAjax<Answer<{ is_sync?: unknown }>>('POST', apiPath('last_sync'), question, {
        company: getActiveCompanyId(),
      })
      if (answer?.status !== 'ok') throw answer
      app_history.emptyPendingMethod()
      if (answer.data?.is_sync !== true) return await this.synchronize(true)
      this.#closeCheck()
    } catch (error) {
      // The request layer refreshes the token and asks again, or ends the session.
      if ([401, 403].includes((error as OlderFailure | undefined)?.status as number)) return
      app_history.emptyPendingMethod()
      this.#closeCheck(error)
    }
  }

  #closeCheck(error?: unknown): void {
    if (app_history.executePendingNotificationAction(CARD_NOTIFICATION)) return
    if (error) {
      logError(error, 'LAST_SYNC_ERROR')
      showOutOfDate()
    }
    openHome()
    void runSteps('checked')
  }

  /**
   * Uploads what waits on the phone and downloads everything else. `auto`: the app has started it, and it ends at home.
   * One follows the other: two at once would send the same expenses twice. It never rejects.
   */
  synchronize(auto?: boolean, sameUser?: boolean | string, syncOnlyExpenses?: boolean): Promise<void> {
    this.#last = this.#last.then(() => this.#run(auto === true, sameUser === true, Boolean(syncOnlyExpenses)))
    return this.#last
  }

  async #run(auto: boolean, sameUser: boolean, syncOnlyExpenses: boolean): Promise<void> {
    globalConfig.network.auto_refresh = false
    loader('show')
    try {
      await runDownloads('first')
    } catch (error) {
      globalConfig.network.auto_refresh = true
      logError(error, 'SYNCRHONIZE_ERROR_PROMISE_ALL_REPORTS_AND_STATUSES')
      if (hasSessionEnded()) return
      void notificationModal('show&hide', 'no_button_feedback', 'top', syncError('lang-error', 'bg-c-3'), 3000)
      loader('hide')
      if (auto) openHome()
      return
    }
    try {
      await uploadWaitingExpenses()
      if (!sameUser) await reloadUser()
      await runDownloads('synchronization', syncOnlyExpenses)
      if (!syncOnlyExpenses) await noteAccountOnPhone()
      saveLastSyncDate()
      await saved()
      globalConfig.network.auto_refresh = true
      Store.remove('myTeamReports')
      this.#close(auto, sameUser)
    } catch (error) {
      globalConfig.network.auto_refresh = true
      this.#fail(error, auto)
    }
  }

  #close(auto: boolean, sameUser: boolean): void {
    if (auto) {
      if (!app_history.executePendingNotificationAction(CARD_NOTIFICATION))
        openHome(sameUser ? 'slide:right' : undefined)
    } else if (lostTeamAccess()) {
      openHome()
    } else if (!app_history.reloadCurrentTemplate()) {
      loader('hide')
    }
    void runSteps('synchronized')
  }

  #fail(error: unknown, auto: boolean): void {
    if ((error as { code?: string } | undefined)?.code === 'NO_APP_COMPANIES') {
      logout(undefined, showWithoutCompanyFeedback)
      return
    }
    if (hasSessionEnded()) return
    loader('hide')
    // The request layer has told the user that the delegated session ended.
    if (error !== 'delegatedLogout') {
      logError(error, 'SYNCRHONIZE_ERROR')
      if (auto) showOutOfDate()
      else void feedbackModal('show&hide', 'no_button_feedback', 'top', syncError('lang-warning', 'bg-c-2'), 2000)
    }
    if (auto) openHome()
  }
}

export const syncController = new SyncController()

/** The server took the tokens no more: the login screen is on its way, and nothing may open over it. */
const hasSessionEnded = () => !getStringFromLocalstorage('token')

const syncError = (title: string, background_color_class: string) => ({
  title: getLocalizedString(title),
  body: getLocalizedString('lang-sync-error'),
  background_color_class,
  color_class: 'color-w-0100',
})

function showOutOfDate(): void {
  void feedbackModal('show', 'one_button_feedback', 'center', {
    title: getLocalizedString('lang-warning'),
    body: getLocalizedString('lang-last-sync-error'),
    button: { name: getLocalizedString('lang-ok'), event_class: 'btn-msj-cerrar', color: 'bg-c-1 color-0' },
  })
}

/** The screen on display belongs to a team that the user no longer reviews. */
function lostTeamAccess(): boolean {
  if (globalConfig.templates.current === 'myTeam') return !sideMenuController.showMyTeamOption()
  const lost =
    app_history.findCurrentTemplateName() === 'myTeamAdvancePayment' &&
    !sideMenuController.showAdvancePaymentsMyTeamOption()
  if (lost) appStatusManager.setStatus({}, 'side-menu')
  return lost
}

async function uploadWaitingExpenses(): Promise<void> {
  const list = file_manager.getFileName('tickets')
  // A session may end while an upload runs; what follows must not go out in the name of the next user.
  const send: Send = (...request) => {
    if (file_manager.getFileName('tickets') !== list) throw new Error('The session has ended')
    return sendExpense(...request)
  }

  // After a first login that broke off there may be none.
  if (!(await file_manager.existsFile('tickets.json'))) return
  const onPhone = await file_manager.readJSONFromFile<Expense[]>('tickets')
  const { toSend, heldBack } = await chooseUploads(onPhone.filter(({ unsync }) => unsync === true))

  // The reports of these take no changes any more: the download brings the server's copies.
  const dropped = heldBack.filter((expense) => !isLocal(expense))
  await Promise.all(dropped.map(({ _id }) => changeExpense(_id, (expense) => ({ ...expense, unsync: false }))))

  const known = adoptLostAnswers(onPhone, toSend.some(({ sent_at }) => sent_at) ? await expensesOnServer() : [])
  await Promise.all(toSend.map((expense) => upload(expense, known[onPhone.indexOf(expense)]!, send)))
}

/** A failed upload stays on the phone, for the next time. */
async function upload(waiting: Expense, known: Expense, send: Send): Promise<void> {
  try {
    const expense = isLocal(known) ? { ...known, sent_at: new Date().toISOString() } : known
    await changeExpense(waiting._id, () => expense)
    const stored = await uploadExpense(expense, send)
    // An edit made meanwhile goes up the next time.
    const replace = (current: Expense) => (sameContent(current, expense) ? stored : storedAs(current, stored))
    void changeExpense(expense._id, (current) => storedAs(current, stored))
    await changeExpense(stored._id, replace)
  } catch (error) {
    logError(error, 'EXPENSE_UPLOAD_ERROR')
  }
}

const sameContent = (one: Expense, other: Expense): boolean => {
  const content = (expense: Expense) => omit(expense, ['_id', 'sent_at', 'remote_path'])
  return isEqual(content(one), content(other))
}

async function expensesOnServer(): Promise<Expense[]> {
  const answer = await apiProvider.sendRequest<Answer<Expense[]>>(
    'GET',
    `${apiPath('ticket')}?paginate=false&user=${getCurrentUser()?.id}`,
    { company: getActiveCompanyId() },
  )
  if (answer?.status !== 'ok') throw answer
  return answer.data
}
