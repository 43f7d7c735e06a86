import { mapValues } from 'lodash-es'
import { apiPath } from '../core/config/global'
import { companyHeader } from '../core/current_user'
import type { Movement } from '../core/records/movement'
import type { Comparison, ProposedPair, Reconciliation } from '../core/records/reconciliation'
import { dataOf } from '../core/requests/answers'
import { apiProvider } from '../core/requests/api_provider'
import { withParams } from '../core/requests/with_params'

/** Each gives the answer's data, or throws. */
async function ask<T>(method: string, path: string, body?: object, timeout?: number): Promise<T> {
  return dataOf(await apiProvider.sendRequest(method, path, companyHeader(), body, timeout))
}

/** What people have typed arrives as they have typed it. */
const withTexts = (path: string, params: Record<string, string | number | boolean>) =>
  withParams(path, mapValues(params, encodeURIComponent))

const actionOn = (expenseId: string, action: string) => apiPath('ticket', expenseId, 'actions', action)

export const movements = async (params: Record<string, string | number | boolean>): Promise<Movement[]> =>
  (await ask<Movement[] | null>('GET', withTexts(apiPath('movements'), params))) ?? []

export const getMovement = (id: string): Promise<Movement> =>
  ask('GET', withParams(apiPath('movements', id), { with: 'card' }))

/** With what a movement has been reconciled. */
export const getConciliationDataByMovementId = (id: string): Promise<Reconciliation> =>
  ask('GET', apiPath('movements', id, 'reconcile-multiple'))

export const match = (expenseId: string, movementId: string): Promise<unknown> =>
  ask('POST', withTexts(actionOn(expenseId, 'match-reconcile-diffs'), { movement_id: movementId }))

export const matchDiffsMultiple = (movement_ids: string[], expense_ids: string[]): Promise<Comparison> =>
  ask('POST', apiPath('ticket', 'match-reconcile-diffs-multiple'), { expense_ids, movement_ids })

export const reconcile = (expenseId: string, movementId: string): Promise<unknown> =>
  ask('POST', withTexts(actionOn(expenseId, 'reconcile'), { movement_id: movementId }))

/** `motif`: why the two sides differ. */
export const reconcileMultiple = (movement_ids: string[], expense_ids: string[], motif?: string): Promise<unknown> =>
  ask('POST', apiPath('ticket', 'reconcile-multiple'), { movement_ids, expense_ids, ...(motif && { motif }) })

/** Frees all that was reconciled together with the expense. */
export const deconcile = (expenseId: string): Promise<unknown> => ask('POST', actionOn(expenseId, 'deconcile'))

/** The server compares everything with everything: it may take longer than other requests. */
export const matchReconcile = async (cardId: number): Promise<ProposedPair[]> =>
  (await ask<ProposedPair[] | null>(
    'POST',
    apiPath('cards', cardId, 'actions', 'match-reconcile'),
    undefined,
    30_000,
  )) ?? []
