import { ocr } from '../../core/receipt_reading'
import { settingsRepository } from '../../core/settings'

interface DateSetting {
  always?: boolean
  entities?: 'all' | number[]
  no_ocr?: boolean
}

/** Whether the date of an expense starts empty, so that the user has to choose it. */
export function forceUserToSelectDate({ ticket }: { ticket: { type_id: number; local_path?: string } }): boolean {
  const setting = settingsRepository.getSettings<DateSetting | null | false | undefined>('disable_auto_date')
  if (!setting) return false
  if (setting.always) return true
  const { entities = 'all', no_ocr = false } = setting
  if (entities !== 'all' && !entities.includes(ticket.type_id)) return false
  return !no_ocr || Boolean(ocr.getData().local_path || ticket.local_path)
}
