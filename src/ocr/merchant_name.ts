import { uniq } from 'lodash-es'
import { getCurrentUserActiveCompany } from '../core/current_user'
import { modules } from '../core/registry'
import { isDextanoActive } from '../core/requests/extraction_service'
import { getCountryPrefix } from '../ui/values/tax_ids'
import { getBusinessInfo, getBusinessInfoWithLocale } from './business_lookup'

/** From the user's last expense there, else from those who know the tax ids of their country. */
export async function findMerchantName(cif: string, locale: string): Promise<string | undefined> {
  const expenses = await modules.expenseRepository.getExpensesFromFile()
  const known = expenses.find((expense) => expense.cif === cif && expense.name?.trim())
  if (known || isDextanoActive()) return known?.name ?? undefined
  const company = getCurrentUserActiveCompany()?.country_id?.toUpperCase()
  const countries = uniq([getCountryPrefix(cif), company, locale].filter((code) => code != null))
  const isSpanish = countries.length === 1 && countries[0] === 'ES'
  const found = await (isSpanish ? getBusinessInfo(cif) : getBusinessInfoWithLocale(cif, countries))
  return found === true || found.status !== 'ok' ? undefined : found.data?.[0]?.business_name
}
