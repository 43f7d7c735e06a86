import { merge, omit } from 'lodash-es'
import { globalConfig } from '../../core/config/global'
import type { Expense } from '../../core/records/expense'
import { modules } from '../../core/registry'
import { getFavouriteCurrency } from '../currency/popular_currencies'
import { readFromPicture } from '../form_values'

/** What an expense begins with: the user's and the company's defaults, and above them what was read from its receipt. */
export function newExpense(expenseType: number, expenseCategoryId: number | null, companyId: number): Partial<Expense> {
  const defaults: Partial<Expense> = {
    user_id: modules.userController.getCurrentUserId(),
    company_id: companyId,
    category_id: expenseCategoryId,
    status_id: globalConfig.tickets.status.pendiente,
    taxes: [],
    type_id: expenseType,
    currency: getFavouriteCurrency() || modules.companyRepository.getCompanyCurrencyCode(companyId),
    rate: null,
    rate_datetime: null,
    rate_source: null,
    rate_amount: null,
    tax_model_id: (readFromPicture('tax_model') ?? modules.taxes.getUserTaxModel()).id,
    custom_fields: {},
    country_code: modules.countryRepository.getDefaultNewExpenseCountry(),
  }
  const extracted = readFromPicture('extracted_data')
  return merge(defaults, readFromPicture('unread_date') ? omit(extracted, 'date') : extracted)
}
