import './advances.css'
import { groupBy } from 'lodash-es'
import { globalConfig } from '../core/config/global'
import { getActiveCompanyId } from '../core/current_user'
import { file_manager } from '../core/files/file_manager'
import type { AdvancePayment } from '../core/records/advance_payment'
import { controller, modules } from '../core/registry'
import { networkInfoProvider } from '../core/requests/network_info'
import { settingsRepository } from '../core/settings'
import { advancePaymentsList } from '../core/state_models'
import { app_history } from '../navigation/history'
import { addPanelActions } from '../navigation/panel_buttons'
import { offerStatuses, tickedStatuses } from '../navigation/status_filter'
import { list_items } from '../ui/list_items'
import { currentPage } from '../ui/page'
import { loadPartialTemplate } from '../ui/templates'
import { getAdvancePaymentsFromFile, getUserBalance } from './advance_repository'
import { getUserBalance as downloadUserBalance } from './downloads'
import { canDeleteAdvancePayment } from './rights'

/** The statuses whose advances the list shows; without any, it shows all. */
const chosenStatuses = (): number[] => advancePaymentsList.getData('search.selectedStatuses') ?? []

const monthOf = ({ date_from, created_at }: AdvancePayment) => (date_from || created_at)?.slice(0, 7)

/** The user's own advances, by the month in which they begin. A company can leave some statuses out. */
export async function load(isFiltered = false) {
  if (!isFiltered) {
    advancePaymentsList.resetData()
    const filters = settingsRepository.getSettings<object | null>('advance_payments_filters', null)
    advancePaymentsList.setData({ ...filters }, 'search')
  }
  const chosen = chosenStatuses()
  const advances = await getAdvancePaymentsFromFile(
    ({ status_id }) => chosen.length === 0 || chosen.includes(status_id),
  )
  const row = (advance: AdvancePayment) => ({
    advance,
    canDelete: canDeleteAdvancePayment(advance.status_id, advance._id),
  })
  return {
    isFiltered,
    isPartial: !(await file_manager.isAccountOnPhone()),
    months: Object.entries(groupBy(advances, monthOf)).map(([month, some]) => ({
      month,
      rows: some.map(row),
    })),
    ...balance(),
  }
}

const balance = () => ({
  userBalance: getUserBalance(),
  currency: modules.companyRepository.getCompanyCurrencyCode(getActiveCompanyId()),
})

/** Its button adds an advance. */
export const hasActionBar = (): boolean =>
  modules.dynamicFieldsController.canFillRecord(globalConfig.entities.ADVANCE_PAYMENT)

export function afterRender(): Promise<void> {
  void refreshBalance()
  return list_items.initSwipe(currentPage().querySelectorAll<HTMLElement>('.js-list-item'))
}

/** Each expense and each report can change it, and only the server adds everything up. */
async function refreshBalance(): Promise<void> {
  const box = currentPage().querySelector('.advance-balance')
  if (!box || !networkInfoProvider.isOnline()) return
  await downloadUserBalance()
  if (box.isConnected) loadPartialTemplate('advance_balance', box, balance())
}

export const fillPanel = (): void =>
  offerStatuses(modules.workflows.getAdvancePaymentStatuses(), chosenStatuses(), 'filterAdvancePayments')

async function filteredAdvancePayments(): Promise<void> {
  await controller.advance_payments_screen('slide:up', chosenStatuses().length > 0)
  // Who comes back to the list, or has changed something in it, sees all of it.
  app_history.updateTemplateParams('advance_payments_screen', ['slide:up'])
}

addPanelActions({
  apply: {
    filterAdvancePayments(button) {
      advancePaymentsList.setData(tickedStatuses(button), 'search.selectedStatuses')
      void filteredAdvancePayments()
    },
  },
})
