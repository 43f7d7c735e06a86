import { apiPath } from '../core/config/global'
import { companyHeader } from '../core/current_user'
import { file_manager } from '../core/files/file_manager'
import { readList } from '../core/files/read_list'
import type { Allowance, AllowanceTariff } from '../core/records/allowance'
import { modules } from '../core/registry'
import { dataOf } from '../core/requests/answers'
import type { Answer, Headers } from '../core/requests/api_provider'
import { ask } from '../core/requests/ask'
import { settingsRepository } from '../core/settings'
import type { Amount } from '../ui/values/numbers'

const fileName = 'allowances'

/** Values that an allowance has, and those of one of its tariffs. */
interface AllowanceCriteria {
  id?: number
  photo?: boolean
  tariffs?: Partial<AllowanceTariff>
}

export const getAllowancesFromApi = (
  headers?: Headers,
  params?: Record<string, unknown>,
): Promise<Answer<Allowance[]>> => ask(apiPath('allowances'), headers, params)

export const getAllowanceFromApi = (
  id: number | string,
  headers?: Headers,
  params?: Record<string, unknown>,
): Promise<Answer<Allowance>> => ask(apiPath('allowances', id), headers, params)

/** Replaces the stored allowances; a failure leaves the old ones in use. */
export async function downloadAllowances(): Promise<Allowance[]> {
  const params = { paginate: false, with: 'categoryCompanyFields,tariffs' }
  return file_manager.writeJSONInFile(fileName, dataOf(await getAllowancesFromApi(companyHeader(), params)), null)
}

const hasAll = (record: object, values: object): boolean =>
  Object.entries(values).every(([name, value]) => Reflect.get(record, name) === value)

function matches(allowance: Allowance, { tariffs, ...values }: AllowanceCriteria): boolean {
  return (
    hasAll(allowance, values) && (!tariffs || Boolean(allowance.tariffs?.some((tariff) => hasAll(tariff, tariffs))))
  )
}

export async function getAllowancesFromFile(criteria: AllowanceCriteria = {}, limit?: number): Promise<Allowance[]> {
  const found = (await readList<Allowance>(fileName)).filter((allowance) => matches(allowance, criteria))
  return limit ? found.slice(0, limit) : found
}

export const findAllowance = async (criteria: AllowanceCriteria): Promise<Allowance | undefined> =>
  (await getAllowancesFromFile(criteria, 1))[0]

/** Nothing when the company no longer has it. */
export const getAllowanceById = (id: unknown): Promise<Allowance | undefined> =>
  findAllowance({ id: Number.parseInt(String(id), 10) })

/** The tariff that the user is paid by, as the criteria find it: who has none of their own has the company's. */
export function tariffOfUser(): Partial<AllowanceTariff> {
  const id = modules.userRepository.getCurrentUserAllowanceTariffId()
  return id === null ? { default: true } : { id }
}

function getUserAllowanceTariff(tariffs: AllowanceTariff[] = []): AllowanceTariff | undefined {
  const wanted = tariffOfUser()
  return tariffs.find((tariff) => hasAll(tariff, wanted))
}

/** What an allowance pays its user, if anything; where the company wants it, no more than was spent. */
export function getAllowanceAmountValue(tariffs?: AllowanceTariff[], spent?: Amount): Amount {
  const amount = getUserAllowanceTariff(tariffs)?.pivot.amount
  if (amount === undefined || spent == null || spent === '') return amount
  const isLess = Number(spent) < amount
  return isLess && settingsRepository.getSettings('use_ocr_amount_for_allowances', false) ? spent : amount
}
