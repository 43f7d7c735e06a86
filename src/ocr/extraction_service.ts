import { settingsRepository } from '../core/settings'

/** Whether the company's receipts are read by the extraction service. */
export const isDextanoActive = (): boolean => Boolean(settingsRepository.getSettings('activate_dextano'))
