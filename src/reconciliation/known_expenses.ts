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

/** Has the phone learn what the server has done with expenses. Resolves when the next screen may open. */
export function noteExpenses(ids: string[], setsFree: boolean): Promise<void> {
  const latest: News = { isFree: setsFree }
  Store.setData(NAME, { ...news(), ...Object.fromEntries(ids.map((id) => [id, latest])) })
  return syncController.refreshExpenses((isDone) => {
    const others = omitBy(news(), (one) => one === latest)
    if (isDone) Store.setData(NAME, others)
  })
}
