import type { TextKey } from '../text_keys'
import { number, type Shape } from './shape'

/** What a company's own status of reports or advances stands for, its `type_id`. */
export const OPEN = 0
export const IN_REVIEW = 1
export const REJECTED = 2
export const APPROVED = 3
/** The keys of their names, by these numbers. */
export const statusTypeNames: TextKey[] = ['lang-open', 'lang-in-review', 'lang-rejected', 'lang-approved']

export interface ReportStatus {
  id: number
  name: string
  type_id: number
}

export const reportStatusShape: Shape<ReportStatus> = {
  id: number,
  type_id: number,
}
