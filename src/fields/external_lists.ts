import { apiPath } from '../core/config/global'
import { companyHeader, getActiveCompanyId } from '../core/current_user'
import { file_manager } from '../core/files/file_manager'
import { readList } from '../core/files/read_list'
import type { ExternalListItem } from '../core/records/field'
import { modules } from '../core/registry'
import { dataOf } from '../core/requests/answers'
import { type Answer, apiProvider, type Headers } from '../core/requests/api_provider'
import { withParams } from '../core/requests/with_params'

/** What a form keeps of a chosen item. One that the user has typed has an id of its own, or none. */
export type ChosenItem = { id: number | string | null } & Pick<ExternalListItem, 'label' | 'value'>

type CompanyId = number | string | null

const fileName = 'external-list-data'

/** The lists of any company but the active one have a file of their own. */
export const getFilename = (companyId?: CompanyId): string =>
  companyId && String(companyId) !== String(getActiveCompanyId()) ? `${fileName}_${companyId}` : fileName

const request = async (headers: Headers, params: Record<string, unknown>): Promise<ExternalListItem[]> =>
  dataOf(
    await apiProvider.sendRequest<Answer<ExternalListItem[]>>(
      'GET',
      withParams(apiPath('externalLists'), params),
      headers,
    ),
  )

/** Replaces the lists by what the user may choose from; a failure leaves the old ones in use. */
export async function downloadExternalLists(): Promise<ExternalListItem[]> {
  const byUser = modules.userController.getCurrentUserId()
  return file_manager.writeJSONInFile(fileName, await request(companyHeader(), { paginate: false, byUser }), null)
}

/** The lists of the company that the headers name, the newest items first. */
export async function downloadCompanyExternalLists(
  headers: Headers,
  params: Record<string, unknown> = {},
): Promise<ExternalListItem[]> {
  const name = getFilename(headers.company as CompanyId)
  return file_manager.writeJSONInFile(name, await request(headers, params), 'created_at')
}

/** The items that fields offer. */
export async function getExternalListDataForFields(keys: string[], companyId?: CompanyId): Promise<ExternalListItem[]> {
  const items = await readList<ExternalListItem>(getFilename(companyId))
  return items.filter(({ active, field }) => active && keys.includes(field))
}

export const toChosen = ({ id, label, value }: ChosenItem): ChosenItem => ({ id, label, value })

/** The item that a value stands for, as a field holds it. */
export function findFieldValue(items: ExternalListItem[], key: string, value: unknown): ChosenItem[] | null {
  const item = items.find((one) => one.active && one.field === key && one.value === value)
  return item ? [toChosen(item)] : null
}

/** What a field offers in a record's company, whose lists are fetched when the phone has none. */
export async function itemsOffered(key: string, companyId?: CompanyId): Promise<ExternalListItem[]> {
  if (!(await file_manager.existsFile(`${getFilename(companyId)}.json`))) {
    if (!companyId) throw new Error('There are no lists on the phone')
    await downloadCompanyExternalLists({ AppVersion: false, ...companyHeader(Number(companyId)) }, { paginate: false })
  }
  return getExternalListDataForFields([key], companyId)
}
