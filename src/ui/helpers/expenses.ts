import { has } from 'lodash-es'
import { RECONCILED_BY_CARD } from '../../core/config/expenses'
import { globalConfig } from '../../core/config/global'
import { features } from '../../core/features'
import type { Alert } from '../../core/records/alert'
import type { Expense } from '../../core/records/expense'
import { settingsRepository } from '../../core/settings'
import { expenseModel } from '../../core/state_models'
import { getLocalizedString } from '../localization'
import type { Helpers } from '../templates'
import { filterActiveAlerts } from '../values/alerts'
import { getCreditCardLabel } from '../values/card_label'

const { types, status_color } = globalConfig.tickets

/** What expenses and their reports are called, coloured and allowed to show. */
export const expenseHelpers: Helpers = {
  getStatusColor: (statusId: number) => status_color[statusId] ?? '',
  getExpenseTypeLabelByTypeId(typeId: unknown) {
    if (typeId === types.ticket) return getLocalizedString('lang-ticket')
    return typeId === types.factura ? getLocalizedString('lang-invoice') : ''
  },
  getCardLabel: getCreditCardLabel,
  filterActiveAlerts,
}

export const expenseConditions: Helpers = {
  hasMulticurrency: (expense: Expense) => has(expense, 'rate') && has(expense, 'rate_amount'),
  showNoPayableIcon: (expense: Expense) => expense.payable === false,
  showHomologationLabel: () => settingsRepository.getSettings('has_homologation', true),
  disableIfZelCardExpense: (expense: Expense) =>
    expense.zel_card_id && settingsRepository.getSettings('disable_amount_edition_if_zel_card_expense', false),
  taxesComponentHidden: () => !expenseModel.getData('taxesVisible'),
  isZelCardExpense: (reconciliationStatus: unknown) => reconciliationStatus === RECONCILED_BY_CARD,
  showCreateReportButtonInExpense: () =>
    !settingsRepository.getSettings('hide_new_report') && !settingsRepository.getSettings('hide_new_report_in_expense'),
  showCropMode: () => settingsRepository.getSettings('show_crop_mode', false),
  showAlertBadge: (alerts?: Alert[]) => Boolean(alerts?.length) && features.hasFeature(features.FEATURE_APP_ALERTS),

  showReportType: () => features.hasFeature(features.FEATURE_REPORT_TYPES),
  showCostCenter: () => features.hasFeature(features.FEATURE_COST_CENTERS),
  canAttachReportToAdvancePayment: () => features.hasFeature(features.ADVANCE_PAYMENT_REPORT_ATTACH_FEATURE),
}
