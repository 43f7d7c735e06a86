import { completeReportDetail, getReportDetailData, loadReportContextMenu, showActions } from './report_detail'
import { saveReportInFile } from './report_file'

export const reportController = {
  saveReportInFile,
  getReportDetailData,
  completeReportDetail,
  showActions,
  loadReportContextMenu,
}
