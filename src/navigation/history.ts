export interface HistoryEntry {
  name: string
  /** The animation first, then the screen's other arguments. */
  params: unknown[]
  has_animation?: boolean
}

export class AppHistory {
  readonly EXPENSE_WITHOUT_PICTURE = 'EXPENSE_WITHOUT_PICTURE'
  readonly EXPENSE_WITHOUT_CATEGORY = 'EXPENSE_WITHOUT_CATEGORY'
  history: HistoryEntry[] = []
  current_position = -1
  pending_method: { name?: string; params?: unknown[] } = {}
  pending_notification_action: { name: string; params: unknown[]; type: number } | null = null

  backButton(_action: 'show' | 'hide'): void {
    throw new Error('unbuilt')
  }
  resetHistory(_name: string, _params: unknown[], _hasAnimation?: boolean): void {
    throw new Error('unbuilt')
  }
  findTemplateIndex(_name: string): number {
    throw new Error('unbuilt')
  }
  findCurrentTemplateName(): string | null {
    throw new Error('unbuilt')
  }
  removeTemplateFromHistory(_name: string): void {
    throw new Error('unbuilt')
  }
  removeLastTemplate(): void {
    throw new Error('unbuilt')
  }
  addTemplateToHistory(_name: string, _params: unknown[], _hasAnimation?: boolean): void {
    throw new Error('unbuilt')
  }
  updateTemplateParams(_name: string, _params: unknown[]): void {
    throw new Error('unbuilt')
  }
  goBack(_skipWarningCheck?: boolean): void {
    throw new Error('unbuilt')
  }
  reloadCurrentTemplate(_animation?: string): boolean {
    throw new Error('unbuilt')
  }
  savePendingMethod(_name: string, _params?: unknown[]): void {
    throw new Error('unbuilt')
  }
  savePendingNotificationAction(_name: string, _params: unknown[], _type: number): void {
    throw new Error('unbuilt')
  }
  executePendingMethod(): boolean {
    throw new Error('unbuilt')
  }
  executePendingNotificationAction(_types?: number | number[]): boolean {
    throw new Error('unbuilt')
  }
  emptyPendingMethod(): void {
    throw new Error('unbuilt')
  }
  callControllerMethod(_route: string, _params: unknown[]): void {
    throw new Error('unbuilt')
  }
  comesFromAnZelCardExpense(): boolean {
    throw new Error('unbuilt')
  }
  comesFromAnRobotExpense(): boolean {
    throw new Error('unbuilt')
  }
  comesFromAnExternalSource(): boolean {
    throw new Error('unbuilt')
  }
  getExternalSourceExpenseId(): unknown {
    throw new Error('unbuilt')
  }
  removeNonNavigableEntry(): void {
    throw new Error('unbuilt')
  }
  handleGoBackOnCamera(): void {
    throw new Error('unbuilt')
  }
  isInMyTeamExpenseDetail(): boolean {
    throw new Error('unbuilt')
  }
}

export const app_history = new AppHistory()
