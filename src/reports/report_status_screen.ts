import './reports.css'
import { changeReportStatusCommentIsMandatory, type StatusChange } from './change_status'

export const load = (change: StatusChange) => ({
  ...change,
  isCommentMandatory: changeReportStatusCommentIsMandatory(change.report_status_id),
})
