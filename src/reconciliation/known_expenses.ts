import { omitBy } from 'lodash-es'
import type { Expense } from '../core/records/expense'
import { Store } from '../core/store'
import { syncController } from '../lifecycle/synchronization'

/** What has become of an expense since the phone has had it from the server. */
interface News {
  isFree: boolean
}

const NAME = 'reconciled_expenses'
const news = () => Store.getData<Record<string, News | undefined>>(NAME) ?? {}

/** Whether an expense can be reconciled: one that has just been used is not offered again, one set free is. */
export const isFree = ({ _id, conciliation_status }: Expense): boolean => news()[_id]?.isFree ?? !conciliation_status

/** What the server has just done with expenses counts until the phone has them anew. */
export function markExpenses(ids: string[], isFree: boolean): void {
  Store.setData(NAME, { ...news(), ...Object.fromEntries(ids.map((id) => [id, { isFree }])) })
}

/** Fetches the expenses anew. Resolves when the next screen may open. */
export function refreshExpenses(): Promise<void> {
  const known = Object.values(news())
  const isOld = (one: News | undefined) => known.includes(one)
  return syncController.refreshExpenses((isDone) => {
    if (isDone) Store.setData(NAME, omitBy(news(), isOld))
  })
}
