import { companyHeader } from '../core/current_user'
import { controller } from '../core/registry'
import { dataOf } from '../core/requests/answers'
import { openRecordLink } from '../navigation/record_link'
import { relations, saveReportInFile } from './report_file'
import * as reportRepository from './report_repository'

export const openReportLink = (url: string): Promise<unknown> =>
  openRecordLink(url, {
    find: reportRepository.getReportById,
    refresh,
    open: (id) => controller.report_detail('slide:right', id),
    errorTag: 'REPORT_LINK_ERROR',
  })

async function refresh(id: string): Promise<void> {
  await saveReportInFile(dataOf(await reportRepository.getReportFromApi(id, companyHeader(), { with: relations() })))
}
