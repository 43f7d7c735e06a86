import { type ExpenseAtHand, expenseAtHand, withExpense } from '../core/expense_at_hand'
import { controllerMember } from '../core/registry'
import { settingsRepository } from '../core/settings'
import { getOppositeAnimation } from '../ui/animations'
import { getLocalizedString } from '../ui/localization'
import { loader } from '../ui/page'
import { startTapped } from './cover'
import { stayOrLeave } from './feedback'
import { isFormInFront } from './free_user'
import { asksWith } from './modals'
import { asksBefore } from './typed_forms'

export interface HistoryEntry {
  name: string
  /** The animation first, then the screen's other arguments. */
  params: unknown[]
  /** Whether leaving the screen turns the animation that opened it round. */
  has_animation?: boolean
  /** What is being entered there. */
  expense?: ExpenseAtHand
}

/** The screens that the user has passed through; going back opens one again with the arguments that it had. */
export class AppHistory {
  /** Oldest first; a name occurs once, or once for each expense that somebody is entering. */
  history: HistoryEntry[] = []
  /** The last entry, which is the screen on display. */
  current_position = -1
  pending_notification_action: { name: string; params: unknown[]; type: number } | null = null

  backButton(action: 'show' | 'hide'): void {
    for (const button of document.querySelectorAll('.header .btn-back')) {
      button.classList.toggle('opacity-00', action === 'hide')
      button.classList.toggle('cursor-p', action === 'show')
    }
  }

  resetHistory(name: string, params: unknown[], hasAnimation?: boolean): void {
    this.history = [{ name, params, has_animation: hasAnimation }]
    this.current_position = 0
  }

  findTemplateIndex(name: string): number {
    return this.history.findLastIndex((entry) => entry.name === name)
  }

  findCurrentTemplateName(): string | null {
    return this.history[this.current_position]?.name ?? null
  }

  /** `expense`: only where it is being entered. */
  removeTemplateFromHistory(name: string, expense?: ExpenseAtHand): void {
    this.cutTo(this.history.filter((entry) => entry.name !== name || (expense && entry.expense !== expense)))
  }

  /**
   * Records a visit when the screen stands. One that is in the history already ends it there again; it keeps the
   * animation that opened it first, and its arguments unless it shows something else now.
   */
  addTemplateToHistory(name: string, params: unknown[], hasAnimation?: boolean, expense?: ExpenseAtHand): void {
    const index = this.history.findLastIndex((entry) => entry.name === name && entry.expense === expense)
    const visited = this.history[index]
    if (!visited) {
      this.cutTo([...this.stepsBelow(expense), { name, params, has_animation: hasAnimation, expense }])
      return
    }
    const [animation, ...known] = visited.params
    // Who comes back may bring more than the screen was opened with.
    const isSame = known.length > 0 && known.every((value, place) => value === params[place + 1])
    const entry = isSame ? visited : { ...visited, params: [animation, ...params.slice(1)] }
    this.cutTo([...this.history.slice(0, index), entry])
  }

  /** For a screen that has entered it and can't be shown: gives back the `history` of before. */
  returnTo(history: HistoryEntry[]): void {
    this.cutTo(history)
  }

  updateTemplateParams(name: string, params: unknown[]): void {
    const entry = this.history[this.findTemplateIndex(name)]
    if (entry) entry.params = params
  }

  /** What a screen shows by now, of all that it can: who comes back to it finds that. */
  updateArguments(name: string, ...args: unknown[]): void {
    this.updateTemplateParams(name, [this.history[this.findTemplateIndex(name)]?.params[0], ...args])
  }

  hasScreenBelow(): boolean {
    return this.history.length > 1
  }

  /** False when the user stays, or is asked first. */
  goBack(skipWarningCheck?: boolean): boolean {
    const leaving = this.history[this.current_position]
    const target = this.history[this.current_position - 1]
    if (!leaving || !target) return false

    const screensThatWarn = settingsRepository.getSettings<unknown>('go_back_message_screens', -1)
    if (!skipWarningCheck && Array.isArray(screensThatWarn) && screensThatWarn.includes(leaving.name)) {
      void this.showBeCarefullGoingBackModal()
      return false
    }
    if (!skipWarningCheck && asksBefore(() => this.goBack(true))) return false
    const [entrance] = leaving.params
    const animation = leaving.has_animation && entrance ? getOppositeAnimation(String(entrance)) : undefined
    this.open(target, animation)
    return true
  }

  /** Opens the current screen again; false when there is none. */
  reloadCurrentTemplate(animation?: string): boolean {
    const current = this.history.at(-1)
    if (current) this.open(current, animation)
    return current !== undefined
  }

  /** The expense that somebody has begun with, if its screens are still to be reached. */
  findExpense(id: string): ExpenseAtHand | undefined {
    return this.history.findLast(({ expense }) => expense?.id === id)?.expense
  }

  /** Leads back to the last step of an expense that somebody has begun with; false when there is none. */
  returnToExpense(begun: ExpenseAtHand): boolean {
    const step = this.history.findLast(({ expense }) => expense === begun)
    if (step && step !== this.history.at(-1)) this.open(step, 'slide:left')
    return step !== undefined
  }

  /** Nobody comes back to its screens any more, except to the one on display. */
  removeStepsOf(expense: ExpenseAtHand): void {
    const shown = this.history.at(-1)
    this.cutTo(this.history.filter((entry) => entry === shown || entry.expense !== expense))
  }

  /**
   * For who is through with the expense at hand: if they have begun with it while they were entering another one, that
   * comes back. False for everybody else.
   */
  goOnWithInterrupted(): boolean {
    const before = this.history.findLast(({ expense }) => expense !== expenseAtHand())
    if (!before?.expense) return false
    this.open(before, 'slide:left')
    return true
  }

  /** Shows what an answer has changed. Whoever is at a form, or has gone on to the camera, keeps what stands there. */
  reloadList(isSameScreen: boolean): void {
    const mayReload = !isFormInFront() && (isSameScreen || this.current_position === 0)
    if (!mayReload || !this.reloadCurrentTemplate()) loader('hide')
  }

  private open({ name, params, expense = {} }: HistoryEntry, animation: string | undefined): void {
    withExpense(expense, () => this.callControllerMethod(name, [animation, ...params.slice(1)]))
  }

  /** Parks what a push message asks for until the app is ready. */
  savePendingNotificationAction(name: string, params: unknown[], type: number): void {
    this.pending_notification_action = { name, params, type }
  }

  /**
   * Runs the parked action if it is of one of the types; without types whatever it is. False when there is none,
   * else its end.
   */
  executePendingNotificationAction(types?: number | number[]): Promise<unknown> | false {
    const parked = this.pending_notification_action
    if (!parked || (types !== undefined && ![types].flat().includes(parked.type))) return false
    this.pending_notification_action = null
    // Its user has tapped it: whatever is on the screen isn't what they wait for.
    return Promise.resolve(startTapped(() => this.callControllerMethod('handleNewNotification', parked.params)))
  }

  /** Opens a screen or runs an action by its name; the result is the target's own. */
  callControllerMethod(route: string, params: unknown[]): unknown {
    const target = controllerMember(route)
    if (!target) throw new Error(`No screen or action is named "${route}"`)
    return target(...params)
  }

  isInMyTeamExpenseDetail(): boolean {
    return this.findCurrentTemplateName() === 'myTeamExpenseDetail'
  }

  async showBeCarefullGoingBackModal(): Promise<void> {
    const goesBack = await asksWith('warnings_feedback_modal', {
      title: getLocalizedString('lang-warning'),
      warnings: [{ blocking: false, text: getLocalizedString('lang-on-go-back-message') }],
      blocking: false,
      buttons: stayOrLeave(),
    })
    if (goesBack) this.goBack(true)
  }

  /**
   * Who completes what a company card or the mail robot has made goes back from there to home, also when a message has
   * led them to it, or to the entry that it has interrupted.
   */
  private stepsBelow(expense?: ExpenseAtHand): HistoryEntry[] {
    if (!expense?.lacks || this.history.at(-1)?.expense) return this.history
    const home = this.history.findIndex(({ name }) => name === 'home')
    if (home >= 0) return this.history.slice(0, home + 1)
    return [...this.history, { name: 'home', params: ['slide:right'], has_animation: true }]
  }

  private cutTo(history: HistoryEntry[]): void {
    this.history = history
    this.current_position = history.length - 1
  }
}

export const app_history = new AppHistory()
