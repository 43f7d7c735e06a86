import { apiPath, globalConfig } from '../core/config/global'
import { companyHeader, getCurrentUserActiveCompany } from '../core/current_user'
import { file_manager } from '../core/files/file_manager'
import { logError } from '../core/logging'
import type { Expense } from '../core/records/expense'
import { dataOf, failureOf } from '../core/requests/answers'
import { type Answer, apiProvider } from '../core/requests/api_provider'
import { inTurnToSend } from '../lifecycle/uploads'
import { showToast } from '../navigation/feedback'
import { getLocalizedString } from '../ui/localization'
import { loader } from '../ui/page'
import { downloadExpenses } from './download_expenses'
import { isAnswerMissing, readSent } from './sent_expenses'
import { currentId, isLocal } from './unsent_expenses'

/** A company-card expense that is reconciled: it loses its picture and stays. */
const isReconciledByCard = ({ conciliation_status }: Expense) => conciliation_status === 4

/**
 * Deletes an expense on the server, then on the phone, and resolves with what it was. One that never left the phone
 * needs no request. Resolves with nothing when the server refused (the request layer has told the user): the
 * expense is still there. Any other failure is shown here, and rejects.
 */
export async function deleteExpense(shownId: string): Promise<Expense | undefined> {
  let expense: Expense | undefined
  const remove = async () => {
    const id = currentId(shownId)
    expense = (await file_manager.readJSONFromFile<Expense[]>('tickets')).find(({ _id }) => _id === id)
    if (!expense) throw new Error('The expense is not on the phone')
    const restored = isLocal(expense) ? undefined : await deleteOnServer(expense)
    await file_manager.changeJSONInFile<Expense>('tickets', (expenses) =>
      expenses.flatMap((each) => (each._id === id ? (restored ?? []) : each)),
    )
    await deletePicture(expense)
  }
  try {
    if (isLocal({ _id: currentId(shownId) })) await inTurnToSend(() => findLostAnswer(shownId).then(remove))
    else await remove()
    return expense
  } catch (error) {
    const { status } = failureOf(error)
    if (status === 401 || status === 403) return undefined
    logError(error, 'DELETING_TICKET_ERROR')
    loader('hide')
    void showToast({ body: getLocalizedString(failureText(expense?.type_id)), background_color_class: 'bg-c-3' })
    throw false
  }
}

/** An expense that was sent may have reached the server, and would come back from there. */
async function findLostAnswer(_id: string): Promise<void> {
  if (isAnswerMissing(await readSent(), [{ _id }])) await downloadExpenses()
}

/** The record that takes the expense's place, if one does. */
async function deleteOnServer(expense: Expense): Promise<Expense | undefined> {
  const [method, path] = isReconciledByCard(expense)
    ? ['POST', apiPath('ticket', expense._id, 'actions', 'restore-zel-card-expense')]
    : ['DELETE', apiPath('ticket', expense._id)]
  const headers = {
    ...companyHeader(expense.company_id),
    ...(expense.department_id ? { department: expense.department_id } : {}),
  }
  let answer: Answer<Expense>
  try {
    answer = await apiProvider.sendRequest(method!, path!, headers)
  } catch (failure) {
    // Deleted elsewhere: a change that waits here would otherwise keep it on the phone for ever.
    if (failureOf(failure).status === 404) return undefined
    throw failure
  }
  const stored = dataOf(answer)
  return isReconciledByCard(expense) ? stored : undefined
}

async function deletePicture({ local_path }: Expense): Promise<void> {
  const name = local_path?.split('/').at(-1)
  if (name) await file_manager.deleteLocalImage(name).catch(() => undefined)
}

function failureText(typeId: number | null | undefined): string {
  const { factura, km, dieta } = globalConfig.tickets.types
  if (typeId === factura) return 'lang-delete-bill-error'
  if (typeId === dieta) return 'lang-delete-allowance-error'
  if (typeId !== km) return 'lang-delete-ticket-error'
  return getCurrentUserActiveCompany()?.distance_unit === 'MI' ? 'lang-delete-mi-error' : 'lang-delete-km-error'
}
