import { sortBy } from 'lodash-es'
import { globalConfig } from '../core/config/global'
import { features } from '../core/features'
import type { AdvancePayment } from '../core/records/advance_payment'
import type { Report } from '../core/records/report'
import { controller, modules } from '../core/registry'
import type { TextKey } from '../core/text_keys'
import { isWaiting } from '../navigation/cover'
import { canReachServer, say } from '../navigation/feedback'
import { app_history } from '../navigation/history'
import { pageInPage } from '../navigation/panels'
import { isNameTaken, type Payload, saveRecord } from '../navigation/record_form'
import { getLocalizedString } from '../ui/localization'
import { loader } from '../ui/page'
import * as advancePaymentsRepository from './advance_repository'
import { downloadAdvancePayments } from './downloads'
import { openForm, sendForm } from './form_sheet'
import { showAdvancePaymentLineModal } from './line_form'
import { linkedReports } from './linked_reports'

const { ADVANCE_PAYMENT } = globalConfig.entities

/** A sheet with a new advance, on the screen that lists them. */
export async function showNewAdvancePaymentModal(): Promise<void> {
  if (canReachServer()) await openForm('edit_advance_payment', formDataOf({}, 'lang-advance-payment'))
}

export async function showEditAdvancePaymentModal({ dataset: { id = '' } }: HTMLElement): Promise<void> {
  if (!canReachServer()) return
  const advance = await advancePaymentsRepository.getAdvancePaymentById(id)
  await openForm('edit_advance_payment', formDataOf(advance, 'lang-edit-advance-payment'))
}

async function formDataOf(advance: Partial<AdvancePayment>, title: TextKey) {
  const reports = await linkedReports(advance)
  const named = { ...advance, ...namedReports(reports) }
  const form = await modules.dynamicFieldsController.getRecordFormData(ADVANCE_PAYMENT, named)
  return { ...form, title: getLocalizedString(title), reports }
}

/** The reports of an advance as its form has them. */
const namedReports = (reports?: Report[]) => reports && { report_ids: sortBy(reports, 'id').map(({ id }) => ({ id })) }

/** Saves the advance on the open form. */
export const saveAdvancePayment = (): Promise<void> =>
  saveRecord<AdvancePayment>({
    name: 'advance_payment_data',
    errorTag: 'advancePaymentsController.saveAdvancePayment',
    uri: 'advance_payments',
    relations: () => (features.hasFeature(features.ADVANCE_PAYMENT_REPORT_ATTACH_FEATURE) ? 'reports' : undefined),
    asOnForm: (advance) => ({ ...advance, ...namedReports(advance.reports) }),
    read: advancePaymentsRepository.getAdvancePaymentsFromFile,
    download: downloadAdvancePayments,
    complete,
    send: (payload, id) => sendForm('advance_payments', payload, id),
    keep,
    leave,
    problemIn: (errors) =>
      isNameTaken(errors) ? 'lang-advance-payment-name-exists' : 'lang-save-advance-payment-error',
  })

/** The field of the reports holds their names as well. */
function complete({ report_ids, ...payload }: Payload): Payload {
  if (report_ids === undefined) return payload
  return { ...payload, report_ids: Array.isArray(report_ids) ? report_ids.map(({ id }) => id) : [] }
}

async function keep(advance: AdvancePayment, payload: Payload): Promise<void> {
  const mayMoveReports = 'report_ids' in payload
  await Promise.all([
    advancePaymentsRepository.saveOrUpdateAdvancePaymentInFile(advance),
    // Only the server knows which of them it has moved.
    mayMoveReports && modules.reportController.downloadReports(),
  ])
  if (!mayMoveReports || advance.reports) return
  const reports = await linkedReports(advance)
  await advancePaymentsRepository.saveOrUpdateAdvancePaymentInFile({ ...advance, reports })
}

async function leave({ _id }: AdvancePayment, { dataset: { goto } }: HTMLElement): Promise<void> {
  await pageInPage('hide')
  if (goto) return openFirstLine(_id)
  loader('hide')
  say('done', getLocalizedString('lang-update-advance-payment-ok'), { time: 3000 })
  app_history.reloadCurrentTemplate()
}

/** A new advance is worth nothing without a line. */
async function openFirstLine(id: string): Promise<void> {
  const { _id } = await advancePaymentsRepository.getAdvancePaymentById(id)
  // A full phone doesn't have it, and has said so: no line could be added to it.
  if (!_id) return loader('hide')
  const isShown = await controller.advance_payment_detail('slide:left', id)
  if (isShown && !isWaiting()) await showAdvancePaymentLineModal()
}
