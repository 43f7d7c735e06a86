import { feedbackModal } from '../navigation/modals'
import { reportTypesRepository } from './report_types_repository'

/** Explains a type: what it is for. */
export async function openReportTypeModal({ dataset }: HTMLElement): Promise<void> {
  const reportType = reportTypesRepository.findReportTypeById(dataset.reportTypeId)
  if (reportType) await feedbackModal('show', 'report_type_detail_modal', 'center', { reportType })
}
