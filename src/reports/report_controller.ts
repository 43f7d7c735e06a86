import { saveReportInFile } from './report_file'

export const reportController = {
  saveReportInFile,
}
