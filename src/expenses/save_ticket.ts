/*
 * Takes the open form through its checks and then saves it. The order is taxes, required fields,
 * tax number, report limits and the company's warnings; the first objection ends the run. A
 * dialog's button starts the whole run again with its own check and the earlier ones switched off,
 * so nothing is carried over but the expense's id, and the form is read afresh. After the checks
 * `finish` sends the changes and decides where the user goes next. The expense model keeps the id
 * of a new expense, the chosen report and the attachments between runs.
 */
import { globalConfig } from '../core/config/global'
import { features } from '../core/features'
import { readList } from '../core/files/read_list'
import { logError } from '../core/logging'
import { ocr } from '../core/receipt_reading'
import type { Expense } from '../core/records/expense'
import type { Report } from '../core/records/report'
import type { TaxLine } from '../core/records/tax_model'
import { controller, modules } from '../core/registry'
import { failureOf } from '../core/requests/answers'
import { expenseModel } from '../core/state_models'
import { askBefore, reasonForRefusal, showDialog } from '../navigation/feedback'
import { markField, readForm, showFormProblem } from '../navigation/forms'
import { app_history } from '../navigation/history'
import { feedbackModal, isFeedbackShowing } from '../navigation/modals'
import { getLocalizedString } from '../ui/localization'
import { currentPage, loader } from '../ui/page'
import { evaluateWarnings } from './amount_warning'
import { draftOf } from './draft_expense'
import { changesIn } from './form/changes'
import { evaluateReportTypeWarning } from './report_limits'
import { type Draft, type SavedExpense, saveExpense } from './save_expense'
import { feedbackController } from './save_feedback'
import { findTaxProblem } from './tax_lines'
import { currentId, isLocal, newLocalId } from './unsent_expenses'

const { types, status } = globalConfig.tickets

/** Hidden fields whose emptiness tells the server to clear them. */
const sentEmpty = ['cost_center_id', 'report_id', 'rate_datetime', 'rate_source']

/**
 * Saves the receipt, invoice or allowance on the open form. What speaks against it is shown; the buttons of these
 * dialogs save all the same, without the checks that the user has answered. Resolves when the checks are over.
 */
export async function saveTicket(
  id?: string,
  checkTaxes = true,
  checkCif = true,
  checkWarnings = true,
): Promise<unknown> {
  const form = currentPage().querySelector<HTMLElement>('[data-form="ticket_data"]')
  if (!form) return
  loader('show')
  const { record, problem } = readForm(form, sentEmpty)
  const taxes = taxLinesOn(form)
  // The tax model stands in a span, so its code is added to the record by hand; without a span it
  // is an empty text.
  const draft = draftOf(
    { ...record, tax_model_id: form.querySelector<HTMLElement>('span[name="tax_model"]')?.dataset.code ?? '' },
    { id: id || ownId(), taxes, ...besideFields(record) },
  )

  // Every check that ends the run must come through here, or the loader would stay over the form.
  const stop = () => {
    loader('hide')
    void evaluateWarnings(true)
  }
  const areTaxesMandatory = form.querySelector('#taxes-block')?.classList.contains('mandatory') ?? false
  const taxProblem = checkTaxes ? findTaxProblem(draft, taxes, areTaxesMandatory) : undefined
  if (taxProblem) {
    stop()
    // Without `mayContinue` the dialog offers no way to save: the taxes have to be corrected
    // first.
    if (!taxProblem.mayContinue)
      return showDialog(taxProblem.text, undefined, { name: getLocalizedString('lang-back') })
    return ask(taxProblem.text, 'lang-continue', 'save-ticket-no-check-taxes', id)
  }
  // No argument switches this check off, so it also holds when a dialog's button saves again.
  if (problem) {
    stop()
    return showFormProblem(problem)
  }
  const cifQuestion = checkCif ? doubtAboutCif(form) : undefined
  if (cifQuestion) {
    stop()
    return ask(cifQuestion, 'lang-ok', 'save-ticket-no-check-cif', id)
  }
  const report = await reportOf(record)
  // This too is asked again on each run, whatever the user has answered before.
  if (!(await evaluateReportTypeWarning(report))) return stop()
  const changes = changesIn(form, draft)
  const { expense, context } = await checkedExpense(changes, report)
  // Alerts, unlike warnings, are handled below even when the user has chosen to save all the same.
  const hasWarnings = checkWarnings && features.hasFeature(features.FEATURE_APP_ALERTS)
  if (hasWarnings && modules.warningsController.handleWarnings(expense, 'onExpenseSave', id, context)) return stop()
  const { alerts } = modules.alertController.handleAlerts('onExpenseSave', expense, context)
  // Not awaited, so the caller doesn't wait for the server. Alerts travel with the changes, while
  // the draft serves the feedback and the reading's correction.
  void finish(form, id, draft, alerts ? { ...changes, alerts } : changes)
}

/** What the company's rules look at: the expense as it will be, among all others. */
async function checkedExpense(changes: Draft, report: Partial<Report> = {}) {
  const elementId = currentId(changes._id!)
  const expenses = await readList<Expense>('tickets')
  const stored = expenses.find(({ _id }) => _id === elementId)
  // The changes lie over the stored expense. For a new one nothing is stored, and spreading
  // undefined adds nothing.
  return { expense: { ...stored, ...changes }, context: { elementId, expenses, report, ocr: ocr.getData() } }
}

/** The buttons of the dialogs. */
const saveAgain =
  (...checks: boolean[]) =>
  async ({ dataset }: HTMLElement): Promise<void> => {
    // Awaited, so that a dialog of the next run isn't opened before this one is hidden.
    if (isFeedbackShowing()) await feedbackModal('hide')
    await saveTicket(dataset.id, ...checks)
  }
/**
 * The arguments follow the order of the checks. After the question about the tax number, taxes are
 * off as well, or a tax question already answered would come back.
 */
export const saveWithoutTaxCheck = saveAgain(false)
export const saveWithoutCifCheck = saveAgain(false, false)
export const saveWithoutWarnings = saveAgain(false, false, false)

/**
 * A new expense gives the button an empty id, which `saveTicket` treats like none and so falls
 * back on the id kept in the model.
 */
const ask = (question: string, goOn: string, event_class: string, id = '') =>
  askBefore('', question, { name: getLocalizedString(goOn), event_class, data_attributes: { id } })

/** However often a new expense is saved from its form, it stays one. */
function ownId(): string {
  const id: string = expenseModel.getData('own_id') ?? newLocalId()
  expenseModel.setData(id, 'own_id')
  return id
}

/**
 * A percentage of '21 %' gives 21, and one without a number gives NaN. An amount that is missing
 * or no number becomes 0.
 */
const taxLinesOn = (form: HTMLElement): TaxLine[] =>
  [...form.querySelectorAll('[data-tax]')].map((line) => ({
    p: Number.parseFloat(line.querySelector('[data-tax-p]')?.textContent ?? ''),
    b: Number(line.querySelector<HTMLInputElement>('input[data-tax-b]')?.value) || 0,
  }))

/** A reading belongs to the picture that it was made of. */
function besideFields({ local_path }: Record<string, unknown>) {
  const receipt = ocr.getData()
  const isOfPicture = receipt.local_path === local_path
  // `images` steps in only where `dextano_images` is undefined. If the reading is of another
  // picture, both are undefined.
  const { images, dextano_images = images } = isOfPicture ? receipt : {}
  return {
    ocr: isOfPicture ? receipt : undefined,
    images: dextano_images as [],
    attachments: expenseModel.getData('attachments'),
  }
}

function doubtAboutCif(form: HTMLElement): string | undefined {
  const input = form.querySelector<HTMLInputElement>('input[name="cif"]')
  const { reviewCifMessage, errorLabel } = modules.localization.getCifTranslationsLabelByCompanyCountryOrEnvironment()
  // The classes on the input decide, not a new check of its value. If it has both, the question
  // for a review wins.
  if (input?.classList.contains('js-review-cif'))
    return `${reviewCifMessage.replaceAll('%cif%', input.value)}\n${getLocalizedString('lang-save-prompt')}`
  if (input?.classList.contains('js-invalid-cif'))
    return `${errorLabel}\n${getLocalizedString('lang-save-confirmation')}`
  return undefined
}

async function reportOf({ report_id }: Record<string, unknown>): Promise<Report | undefined> {
  // A report chosen in the model goes before the one in the form's field. An id that isn't in the
  // list gives undefined, just like no id.
  const id = expenseModel.getData('selected_report')?._id ?? report_id
  return id ? (await readList<Report>('reports')).find(({ _id }) => _id === id) : undefined
}

async function finish(form: HTMLElement, id: string | undefined, draft: Draft, changes: Draft): Promise<void> {
  try {
    void modules.ocr.saveFix(draft)
    const saved = await saveExpense(changes)
    // The session has ended, and the login is on its way. What was entered waits on the phone.
    if (!saved) return
    // Comes before the feedback and the navigation: a refused expense stays on its form, and its
    // `own_id` is kept for the next try.
    if (isRefused(saved)) return showRefusal(form, saved)
    if (!id) modules.userRepository.saveEntityDataInPreferencesIfNeeded({ ...saved.expense }, Number(draft.type_id))
    void tell(id, draft, saved)
    // Complete are new expenses, those still local without a picture, and any opened from an
    // external source; the others stay on their form, which is loaded again. The feedback above is
    // given even if the form has been left.
    const isComplete = !id || (isLocal({ _id: id }) && !draft.local_path) || app_history.comesFromAnExternalSource()
    // Who has left the form meanwhile stays where they are.
    if (!form.isConnected) return
    // The form of a stored expense shows what the server has made of it.
    if (isComplete) {
      // Otherwise the next new expense would take over this one's id.
      expenseModel.setData(undefined, 'own_id')
      controller.home('slide:right')
    } else {
      app_history.reloadCurrentTemplate()
    }
  } catch (error) {
    // The form stays open and `own_id` remains, so another try saves the same expense.
    logError(error, 'SAVING_TICKET_ERROR_5')
    loader('hide')
    feedbackController.saveExpenseErrorFeedback(Number(draft.type_id))
  }
}

function tell(id: string | undefined, draft: Draft, { expense, isOnServer }: SavedExpense): Promise<unknown> {
  // A draft without a status, or with 0, counts as pending before the save.
  const [type, before] = [Number(draft.type_id), Number(draft.status_id) || status.pendiente]
  if (type === types.dieta)
    return feedbackController.saveAllowanceFeedback(
      id,
      Number(expense.category_id),
      isOnServer,
      before,
      expense.status_id,
    )
  return feedbackController.saveTicketFeedback(id, type, isOnServer, before, expense.status_id)
}

/** The server has understood, and says no: the user can mend it. */
function isRefused({ failure }: SavedExpense): boolean {
  // This `status` is that of the answer and hides the configured one above. Other failures, such
  // as 500, aren't refusals and go on to the usual feedback.
  const { status } = failureOf(failure)
  return status === 403 || status === 422
}

function showRefusal(form: HTMLElement, { failure }: SavedExpense): void {
  const errors: Record<string, string[]> = failureOf(failure).answer?.errors ?? {}
  for (const name of Object.keys(errors)) {
    // Escaped, because a quote in a name from the server would break the selector. A name without
    // a field here marks nothing, but its reason still appears in the dialog.
    const field = form.querySelector<HTMLInputElement>(`[name="${CSS.escape(name)}"]`)
    if (field) markField(field)
  }
  // For example, { cif: ['a'], date: ['b', 'c'] } gives three lines. With no texts the joined
  // result is empty, and the next source of a reason takes its place.
  const reasons = Object.values(errors)
    .flat()
    .filter((reason) => typeof reason === 'string')
  loader('hide')
  void showDialog(
    reasons.join('\n') || reasonForRefusal(failure) || getLocalizedString('lang-unauthorized'),
    undefined,
    { event_class: 'js-go-to-marked-field' },
  )
}
