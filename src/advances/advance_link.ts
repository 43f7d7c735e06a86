import { companyHeader } from '../core/current_user'
import { changeOwnRecords } from '../core/own_records'
import type { AdvancePaymentLine } from '../core/records/advance_payment'
import { controller } from '../core/registry'
import { dataOf } from '../core/requests/answers'
import { openRecordLink } from '../navigation/record_link'
import {
  getAdvancePaymentById,
  getAdvancePaymentFromApi,
  historyRelations,
  linesFile,
  saveOrUpdateAdvancePaymentInFile,
} from './advance_repository'

export const handleAdvancePaymentsRedirection = (url: string): Promise<unknown> =>
  openRecordLink(url, {
    find: getAdvancePaymentById,
    refresh,
    open: (id) => controller.advance_payment_detail('slide:right', id),
    errorTag: 'ADVANCE_PAYMENT_LINK_ERROR',
  })

async function refresh(id: string): Promise<void> {
  const relations = { with: `lines,${historyRelations}` }
  const { lines, ...advance } = dataOf(await getAdvancePaymentFromApi(id, companyHeader(), relations))
  await saveOrUpdateAdvancePaymentInFile(advance)
  if (!lines) return
  await changeOwnRecords<AdvancePaymentLine>(linesFile, (stored) => [
    ...stored.filter(({ advance_payment_id }) => advance_payment_id !== id),
    ...lines,
  ])
}
