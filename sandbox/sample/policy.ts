import type { Alert, AlertLevel, AlertTypesCompany, AlertTypesPermission } from '../../src/core/records/alert.ts'
import type { Expense } from '../../src/core/records/expense.ts'
import { roleType } from '../workflow.ts'

const notice: AlertLevel = { id: 1, color: '#FFC570' }
const serious: AlertLevel = { id: 2, color: '#FF5679' }

type Rule = Pick<AlertTypesCompany, 'id' | 'alert_types_id' | 'alert_level' | 'config'> & {
  name: string
  description: string
}

const rule = ({ id, alert_types_id, alert_level, config, name, description }: Rule): AlertTypesCompany => ({
  id,
  company_id: 11,
  alert_types_id,
  active: true,
  alert_level,
  element_type: 'App\\Model\\Expense',
  alert_type: { id: alert_types_id, source: 'app', name, description },
  config: { when: ['onExpenseSave', 'onReportUpdate'], ...config },
})

const dayLimit = 'LimitAmountByTypeOrCategoryFromReportOrDayAlertNameDescription'

const dearMeal = {
  es: 'El importe, %amount% €, supera el límite de %threshold% €.',
  en: 'The amount, €%amount%, is above the limit of €%threshold%.',
}

/** By category: lunch and dinner. */
const mealLimits: Record<number, number> = { 102: 20, 103: 32 }

/** The company's rules for expenses. */
export const policy = (): AlertTypesCompany[] => [
  rule({
    id: 91,
    alert_types_id: 2,
    alert_level: serious,
    name: 'AmountThresholdAlertName',
    description: 'AmountThresholdAlertDescription',
    config: {
      entities_ids: [0, 1],
      threshold: 250,
      message: dearMeal,
      categories: Object.entries(mealLimits).map(([id, threshold]) => ({ id: Number(id), config: { threshold } })),
      warning: { when: 'onExpenseSave', active: true, blocking: false, message: dearMeal },
    },
  }),
  rule({
    id: 92,
    alert_types_id: 21,
    alert_level: notice,
    name: dayLimit,
    description: dayLimit,
    config: { limit_field: 'amount', limit_by_day: 600 },
  }),
]

export const policyPermissions = (): AlertTypesPermission[] =>
  policy().flatMap(({ id }) =>
    [1, 2, 3, 4].map((responsable_id) => ({
      alert_types_company_id: id,
      responsable_type: roleType,
      responsable_id,
      view: 1,
    })),
  )

/** The alert of a meal above its limit, as the phone would have left it. */
export function mealAlert(expense: Pick<Expense, 'category_id' | 'amount' | 'date'>, id: number): Alert | undefined {
  const limit = mealLimits[expense.category_id ?? -1]
  if (limit === undefined || expense.amount <= limit) return undefined
  return {
    id,
    alert_types_id: 2,
    alert_types_company_id: 91,
    company_id: 11,
    level_id: serious.id,
    description: '',
    active: true,
    created_at: expense.date ?? '',
    deleted_at: null,
    extra_data: { message: dearMeal, amount: expense.amount, threshold: limit },
  }
}

export const alertLevels = [notice, serious]
