import { globalConfig } from '../core/config/global'
import { file_manager } from '../core/files/file_manager'
import { modules } from '../core/registry'
import { settingsRepository } from '../core/settings'
import { reportListModel } from '../core/state_models'
import { afterPaint } from '../ui/after_paint'
import { chosenStatuses, letRowsSwipe, readReports } from './list_of_reports'
import { mayFillReports } from './report_repository'
import type { ReportList } from './report_rows'

export { fillPanel } from './list_of_reports'

/** All reports of the user; a company can leave some statuses out, until the user asks for them. */
export async function load(): Promise<ReportList & { isFiltered: boolean; isPartial: boolean }> {
  reportListModel.resetData()
  reportListModel.setData({ ...settingsRepository.getSettings<object | null>('report_filters', null) }, 'search')
  const list = await readReports()
  return { ...list, isFiltered: chosenStatuses().length > 0, isPartial: !(await file_manager.isAccountOnPhone()) }
}

/** Its button adds a report, which some companies don't let their people do on the phone. */
export const hasActionBar = (): boolean =>
  mayFillReports() && settingsRepository.getSettings('hide_new_report') !== true

export function afterRender(): Promise<void> {
  // A synchronization can have brought what the menu offers.
  afterPaint('REPORTS_SIDE_MENU_ERROR', () => modules.expenseController.drawSideMenu(globalConfig.entities.REPORT_ID))
  return letRowsSwipe()
}
