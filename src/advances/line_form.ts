import './advances.css'
import { pick, pickBy } from 'lodash-es'
import { globalConfig } from '../core/config/global'
import type { AdvancePayment, AdvancePaymentLine } from '../core/records/advance_payment'
import type { Entity } from '../core/records/entity'
import { exchangeFields } from '../core/records/exchange'
import { modules } from '../core/registry'
import { expenseModel } from '../core/state_models'
import type { TextKey } from '../core/text_keys'
import { canReachServer, say } from '../navigation/feedback'
import { markField } from '../navigation/forms'
import { app_history } from '../navigation/history'
import { pageInPage } from '../navigation/panels'
import { isNameTaken, type Payload, saveRecord } from '../navigation/record_form'
import { getLocalizedString } from '../ui/localization'
import { loader } from '../ui/page'
import * as advancePaymentsRepository from './advance_repository'
import { downloadAdvancePaymentLines } from './downloads'
import { openForm, sendForm } from './form_sheet'
import { canEditAdvancePayment } from './rights'

const { ADVANCE_PAYMENT_LINE } = globalConfig.entities

/** A sheet with a new line, on the screen of its advance. */
export async function showAdvancePaymentLineModal(): Promise<void> {
  if (canReachServer()) await showLine({}, await advanceOnScreen())
}

/** A stored line. Once its advance is on its way, it can only be looked at, and so it is without a network. */
export async function edit_advance_payment_line(id: string): Promise<void> {
  const [line, advance] = await Promise.all([
    advancePaymentsRepository.getAdvancePaymentLineById(id),
    advanceOnScreen(),
  ])
  await showLine(line, advance)
}

const advanceOnScreen = () =>
  advancePaymentsRepository.getAdvancePaymentById(String(app_history.history.at(-1)?.params[1]))

/** `ofOthers`: the fields that lines have in the company of a colleague whose line it is. */
export function showLine(
  line: Partial<AdvancePaymentLine>,
  advance: Partial<AdvancePayment>,
  ofOthers?: Entity,
): Promise<void> {
  // Nothing of the line before belongs here.
  expenseModel.resetData()
  return openForm('edit_advance_payment_line', formDataOf(line, advance, ofOthers))
}

async function formDataOf(
  line: Partial<AdvancePaymentLine>,
  advancePayment: Partial<AdvancePayment>,
  ofOthers?: Entity,
) {
  const mayEdit = canEditAdvancePayment(advancePayment.status_id, ofOthers !== undefined) && canReachServer()
  const form = await modules.dynamicFieldsController.getRecordFormData(ADVANCE_PAYMENT_LINE, line, ofOthers)
  const company_currency = modules.companyRepository.getCompanyCurrencyCode(advancePayment.company_id)
  // Whether a line can be negative is the same in every currency; how much it may be is not.
  const rate_amount = pickBy(pick(form.entity.fields.amount, 'min', 'max'), (bound) => Number(bound) === 0)
  return {
    ...form,
    entity: { ...form.entity, fields: { ...form.entity.fields, rate_amount } },
    title: line.name || getLocalizedString('lang-new-advance-payment-line'),
    advancePayment,
    ticket: form.record,
    company_currency,
    ticket_currency: line.currency || company_currency,
    paymentMethods: modules.paymentMethodController.getPaymentMethodsByEntity(ADVANCE_PAYMENT_LINE),
    ...paymentOf(line, form.entity),
    noEditableExpense: !mayEdit,
    ruta: mayEdit && 'saveAdvancePaymentLine',
    mayDelete: mayEdit && Boolean(line._id),
  }
}

/** A new line is handed over as the company does it. */
function paymentOf({ _id, payment_method, payment_method_id }: Partial<AdvancePaymentLine>, entity: Entity) {
  if (_id) return { payment_method, payment_method_id }
  const method = modules.paymentMethodController.getDefaultPaymentMethod(entity)
  const { efectivo } = globalConfig.tickets.payment_method_ids
  return { payment_method: method?.name ?? 'efectivo', payment_method_id: method?.id ?? efectivo }
}

/** Saves the line on the open form. */
export const saveAdvancePaymentLine = (): Promise<void> =>
  saveRecord<AdvancePaymentLine>({
    name: 'advance_payment_line_data',
    errorTag: 'advancePaymentsController.saveAdvancePaymentLine',
    uri: 'advance_payment_lines',
    joined: exchangeFields,
    within: 'advance_payment_id',
    read: advancePaymentsRepository.getAdvancePaymentLinesFromFile,
    download: downloadAdvancePaymentLines,
    check: checkRate,
    send: (payload, id) => sendForm('advance_payment_lines', payload, id),
    keep: (line) => advancePaymentsRepository.saveAdvancePaymentLineInFile(line),
    async leave(_line, _form, isNew) {
      await pageInPage('hide')
      loader('hide')
      say(
        'done',
        getLocalizedString(isNew ? 'lang-create-advance-payment-line-ok' : 'lang-update-advance-payment-line-ok'),
        { time: 3000 },
      )
      app_history.reloadCurrentTemplate()
    },
    problemIn: (errors) =>
      isNameTaken(errors) ? 'lang-advance-payment-line-name-exists' : 'lang-save-advance-payment-line-error',
  })

/** When no rate has been found or typed, money in another currency would count for nothing. */
function checkRate({ amount, rate, rate_amount }: Payload, form: HTMLElement): TextKey | undefined {
  if (Number(amount) || Number(rate) || !Number(rate_amount)) return undefined
  markField(form.querySelector<HTMLInputElement>('[name="rate"]')!)
  return 'lang-update-currency-no-data'
}
