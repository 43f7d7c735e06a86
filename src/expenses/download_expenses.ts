import unionBy from 'lodash-es/unionBy'
import { apiPath } from '../core/config/global'
import { getActiveCompanyId, getCurrentUser } from '../core/current_user'
import { features } from '../core/features'
import { file_manager } from '../core/files/file_manager'
import { readList } from '../core/files/read_list'
import type { Expense } from '../core/records/expense'
import type { Answer } from '../core/requests/api_provider'
import { App } from '../core/requests/older_requests'
import { settingsRepository } from '../core/settings'
import { adoptLostAnswers, readSent } from '../lifecycle/sent_expenses'
import { closedReportTest, isLocal } from '../lifecycle/unsent_expenses'

/**
 * Replaces the expenses on the phone by the server's. What the server does not have yet stays, and so does whatever
 * the user adds or deletes while the answer is on its way. A change to an expense whose report has been closed since
 * gives way to the server's record.
 */
export async function downloadExpenses(): Promise<Expense[]> {
  const list = file_manager.getFileName('tickets')
  const before = await knownIds()
  const onServer = await expensesOnServer()
  const [sent, isTooLate] = await Promise.all([readSent(), closedReportTest()])
  // Another session has begun meanwhile: this answer is none of its business.
  if (file_manager.getFileName('tickets') !== list) throw new Error('The session has ended')

  return file_manager.changeJSONInFile<Expense>('tickets', (list) => {
    const now = new Set(list.map(({ _id }) => _id))
    const stillThere = onServer.filter(({ _id }) => now.has(_id) || !before.has(_id))
    const current = adoptLostAnswers(sent, list, stillThere)
    const waiting = current.filter((expense) => expense.unsync === true && (isLocal(expense) || !isTooLate(expense)))
    const added = current.filter(({ _id }) => !before.has(_id))
    return unite(waiting, stillThere, added)
  })
}

const knownIds = async () => new Set((await readList<Expense>('tickets')).map(({ _id }) => _id))

/** The first record of an expense counts: as a rule the phone's unsent one. */
function unite(unsent: Expense[], onServer: Expense[], added: Expense[]): Expense[] {
  const serverFirst = settingsRepository.getSettings('prioritize_api_expenses_instead_of_local', false)
  return serverFirst ? unionBy(onServer, unsent, added, '_id') : unionBy(unsent, onServer, added, '_id')
}

async function expensesOnServer(): Promise<Expense[]> {
  const alerts = features.hasFeature(features.FEATURE_APP_ALERTS) ? ',alerts,alerts.alertLevel,alerts.alertType' : ''
  const answer = await App.cargarAjax<Answer<Expense[]>>(
    'GET',
    `${apiPath('ticket')}?paginate=false&user=${getCurrentUser()?.id}&with=card${alerts}`,
    undefined,
    { company: getActiveCompanyId() },
  )
  if (answer?.status !== 'ok') throw answer
  return answer.data
}
