import './advances.css'
import { offer, register } from '../core/registry'
import { addConditions, addHelpers } from '../ui/templates'
import { getAdvancePaymentDetailData } from './advance_detail'
import { advanceField } from './advance_field'
import * as advances from './advance_repository'
import { getAdvancePaymentStatusesFromApi } from './advance_status_repository'
import { linkedReportsField } from './linked_reports'
import { showAdvancePaymentsOption } from './rights'

export const advancePaymentsController = { getAdvancePaymentDetailData }
export const advancePaymentsRepository = offer(
  advances,
  'getAdvancePaymentActionsFromApi',
  'getAdvancePaymentFromApi',
  'getAdvancePaymentsFromApi',
  'getAdvancePaymentsFromFile',
  'historyRelations',
  'updateAdvancePaymentReportsInFile',
)
export const advancePaymentStatusRepository = { getAdvancePaymentStatusesFromApi }

register('advancePaymentsController', advancePaymentsController)
register('advancePaymentsRepository', advancePaymentsRepository)
register('advancePaymentStatusRepository', advancePaymentStatusRepository)
addHelpers({ advanceField, linkedReportsField })
addConditions({ showAdvancePayments: showAdvancePaymentsOption })
