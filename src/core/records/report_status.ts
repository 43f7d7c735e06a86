/** A company's own status; `type_id` says what it means: 0 open, 1 in review, 2 rejected, 3 approved. */
export interface ReportStatus {
  id: number
  name: string
  type_id: number
}
