import { globalConfig } from '../core/config/global'
import { features } from '../core/features'
import type { Category } from '../core/records/category'
import type { CostCenter } from '../core/records/cost_center'
import type { Expense } from '../core/records/expense'
import type { Report } from '../core/records/report'
import { modules } from '../core/registry'
import { dataOf } from '../core/requests/answers'
import type { Headers } from '../core/requests/api_provider'
import { expenseModel } from '../core/state_models'
import { expenseForm } from '../navigation/expense_form'
import { explainTeamFailure } from './team_failures'
import { chosenPlace, teamHeaders } from './team_headers'
import { teamReports } from './team_lists'

const { KM_ID, ALLOWANCE_ID } = globalConfig.entities

/** An expense with what was asked for along with it. */
interface TeamExpense extends Expense {
  report?: Report | null
  cost_center?: CostCenter | null
}

const relations = () =>
  [
    'report,department,costCenter,card,paymentMethodObj',
    ...(features.hasFeature(features.FEATURE_APP_ALERTS) ? ['alerts'] : []),
    ...(features.hasFeature(features.FEATURE_ZEL_CARDS) ? ['zelCard'] : []),
  ].join()

/** None for what the mail robot couldn't place. */
async function findCategory(type: number, id: number | null, headers: Headers): Promise<Category | undefined> {
  if (id === null || id < 0) return undefined
  const { categoryRepository, allowanceRepository } = modules
  const params = { with: 'categoryCompanyFields' }
  if (type !== ALLOWANCE_ID) return dataOf(await categoryRepository.getCategoryFromApi(id, headers, params))
  const { tariffs, ...allowance } = dataOf(await allowanceRepository.getAllowanceFromApi(id, headers, params))
  return allowance
}

export const explain = (failure: unknown) => explainTeamFailure(failure)

/** A colleague's expense, with what its form looks like in its company. */
export async function load(expenseId: string, companyId?: string, departmentId?: string) {
  const { expenseRepository, entityRepository } = modules
  const { department } = chosenPlace(teamReports)
  const headers = teamHeaders({
    company: Number(companyId),
    department: department && Number(departmentId),
  })
  const answer = await expenseRepository.getExpenseFromApi(expenseId, headers, { with: relations() })
  const expense = dataOf(answer) as TeamExpense
  const type_id = modules.expenseController.getDefaultExpenseType(expense)
  const ofCompany = teamHeaders({ company: expense.company_id })
  const [entity, category] = await Promise.all([
    entityRepository.getEntityFieldsFromApi(type_id, ofCompany).then(dataOf),
    findCategory(type_id, expense.category_id, ofCompany),
  ])
  return { expense, type_id, entity, category }
}

/** The form, to look at. */
export function prepare({ expense, type_id, entity, category }: Awaited<ReturnType<typeof load>>) {
  const { expenseController, entityRepository, companyRepository } = modules
  if (expense.alerts) expenseModel.setData(expense.alerts, 'alerts')
  expenseModel.setData(expense.attachments ?? [], 'attachments')
  expenseModel.setData(expense, 'current_expense_from_json')

  const configuration = entityRepository.overwriteDefaultEntityFields(entity, category)
  const company_currency = companyRepository.getCompanyCurrencyCode(expense.company_id)
  const ticket = {
    ...expense,
    type_id,
    country_code: modules.cifUtils.getCountryCode(expense),
    ...modules.taxes.taxesOfForm(expense, category),
  }
  return {
    ...configuration,
    ...expenseController.setExpenseTemplateDataPaymentMethod({ ticket }, false, configuration.entity, category),
    company_currency,
    ticket_currency: expense.currency || company_currency,
    entity_ids: [type_id],
    images: expense.images,
    selected_report: expense.report ?? undefined,
    selected_cost_center: expense.cost_center ?? undefined,
    noEditableExpense: true,
    myTeamMode: true,
    stateful: false,
  }
}

export function template({ entity }: ReturnType<typeof prepare>): string {
  return { [KM_ID]: 'kilometres', [ALLOWANCE_ID]: 'allowanceExpenseDetail' }[entity.id] ?? 'detail'
}

export const drawn = (page: HTMLElement, data: ReturnType<typeof prepare>): void =>
  modules.expenseController.drawn(page, data)

export async function afterRender(data: ReturnType<typeof prepare>): Promise<void> {
  const { startForm, startReceiptForm, evaluateWarnings } = modules.expenseController
  if (data.entity.id !== KM_ID) return startReceiptForm(data)
  await startForm(expenseForm()!, data)
  void evaluateWarnings(false)
}
