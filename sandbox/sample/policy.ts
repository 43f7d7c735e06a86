/*
 * Keeps the company's rules in a compact table and expands each into the record the application
 * expects, along with the permissions to view it. It also makes the alert that an expense above
 * its limit carries. The meal limits and the general limit feed both the first rule and that
 * alert, so the two agree on the threshold. The alert's text is taken from the first record while
 * the module loads, so the rule about amounts must stay at the top of the table, and the names and
 * the conversion must be defined before that point.
 */
import type {
  Alert,
  AlertConfig,
  AlertLevel,
  AlertTypesCompany,
  AlertTypesPermission,
  LocalizedMessage,
} from '../../src/core/records/alert.ts'
import type { Expense } from '../../src/core/records/expense.ts'
import { roleType } from '../workflow.ts'

/**
 * The level of every rule that names none.
 */
const notice: AlertLevel = { id: 1, color: '#FFC570' }
/**
 * Its id is also used by the reading rules for photos and by the limit alert.
 */
const serious: AlertLevel = { id: 2, color: '#FF5679' }
/**
 * These are the same objects that the stored rules hold as their level, not copies.
 */
export const alertLevels = [notice, serious]

/**
 * Rules for expenses are also evaluated at this event when they give no warning.
 */
const onSave = 'onExpenseSave'
const onReport = ['onReportSave', 'onReportUpdate']

/** One of the company's rules for expenses and reports. */
interface Rule {
  /**
   * Permissions and alerts refer to a rule by this id. It is unrelated to category ids, though the
   * numbers overlap: rule 103 compares amounts, while category 103 is dinner.
   */
  id: number
  /**
   * Becomes the alert type, both as alert_types_id and inside alert_type. The limit alert repeats
   * the 2 of the first rule, so the two must change together.
   */
  kind: number
  /** The stem of the text keys that name and describe it. */
  name: string
  level?: AlertLevel
  /** Of a report, not of an expense. */
  ofReport?: boolean
  /** What people read, in Spanish and English. */
  says: [es: string, en: string]
  /** When people are warned; never, unless it is said. */
  warns?: string | string[]
  /** Nobody can go on after the warning. */
  blocks?: boolean
  /**
   * Spread last into the stored config, so a key such as when, message or warning in here would
   * replace the one built from the other fields.
   */
  config: AlertConfig
}

/**
 * Confines a config to one category: 14 with check_empty gives { categories: [{ id: 14, config: {
 * check_empty: true } }] }. Spread it only into a config without categories of its own, since one
 * list would replace the other.
 */
const only = (id: number, config: AlertConfig) => ({ categories: [{ id, config }] })

/** By category: lunch and dinner. */
const mealLimits: Record<number, number> = { 102: 20, 103: 32 }
/**
 * Applies to every category without a meal limit.
 */
const limit = 250

/**
 * The first entry must remain the one about amounts, because its message is picked by position.
 * Its placeholders %amount% and %threshold% bear the names of the values that the limit alert puts
 * into extra_data. Object.entries turns the category ids into text, hence the conversion back: 102
 * with 20 becomes { id: 102, config: { threshold: 20 } }. Rule 92 is the only one without a
 * warning, and 105 the only one that blocks.
 */
const rules: Rule[] = [
  {
    id: 91,
    kind: 2,
    name: 'AmountThreshold',
    level: serious,
    says: [
      'El importe, %amount% €, supera el límite de %threshold% €.',
      'The amount, %amount% €, is above the limit of %threshold% €.',
    ],
    warns: onSave,
    config: {
      entities_ids: [0, 1],
      threshold: limit,
      categories: Object.entries(mealLimits).map(([id, threshold]) => ({ id: Number(id), config: { threshold } })),
    },
  },
  {
    id: 92,
    kind: 21,
    name: 'LimitAmount',
    says: ['Lleva más de 700 € en un día.', 'That is more than 700 € in one day.'],
    config: { limit_field: 'amount', limit_by_day: 700 },
  },
  {
    id: 93,
    kind: 4,
    name: 'BlockedReportChangeStatus',
    ofReport: true,
    says: ['Hay gastos sin su foto.', 'Some expenses lack their photo.'],
    warns: 'onReportUpdate',
    config: { checkImages: true, requiredFields: ['name'] },
  },
  {
    id: 94,
    kind: 5,
    name: 'OldExpense',
    says: ['El gasto tiene más de seis meses.', 'The expense is more than six months old.'],
    warns: onSave,
    config: { months: 6 },
  },
  {
    id: 95,
    kind: 6,
    name: 'NumberExpensesByCategoryAndDay',
    says: ['Ya hay una cena ese día.', 'There is a dinner on that day already.'],
    warns: onSave,
    config: { entities_ids: [0, 1], categories: [{ id: 103, config: { numExpensesByCategoryAndDay: 1 } }] },
  },
  {
    id: 96,
    kind: 7,
    name: 'UniqueMonthlyReport',
    says: [
      'Las facturas del teléfono de un mes van en un solo informe.',
      'The phone bills of a month belong into one report.',
    ],
    warns: onSave,
    config: only(9, { scope: ['category'], entities_ids: [1] }),
  },
  {
    id: 97,
    kind: 8,
    name: 'ExpensePicUnreadable',
    says: ['No se lee bien: falta %missingFields%.', 'Hard to read: %missingFields% is missing.'],
    warns: 'onOcrResultProcessed',
    config: {
      ocr_rules: [
        {
          id: 'amount',
          specificFields: ['amount'],
          missing_count: 1,
          level_id: serious.id,
          description: 'Sin importe',
        },
        { id: 'rest', specificFields: ['date', 'cif'], missing_count: { min: 1 }, level_id: notice.id },
      ],
    },
  },
  {
    id: 98,
    kind: 9,
    name: 'ExpenseDateOutsideReportDates',
    says: ['La fecha queda fuera del periodo del informe.', 'The date lies outside the period of the report.'],
    warns: onSave,
    config: { use_standard: true, entities_ids: [0, 1, 2] },
  },
  {
    id: 99,
    kind: 10,
    name: 'ExpensesByTravelDates',
    says: ['Solo hay una dieta por día de viaje.', 'There is one allowance for each day of a travel.'],
    warns: onSave,
    config: {
      entities_ids: [4],
      timeThresholdInMinutes: 30,
      singleDayTrip: { count: 1 },
      firstDay: { count: 0, addIfBefore: [{ time: '22:00', count: 1 }] },
      middleDay: { count: 1 },
      lastDay: { count: 0, addIfAfter: [{ time: '14:00', count: 1 }] },
    },
  },
  {
    id: 100,
    kind: 11,
    name: 'ExpenseOnReportWithoutTravel',
    says: ['Esta dieta pide un informe con viaje.', 'This allowance needs a report with a travel.'],
    warns: onSave,
    config: { entities_ids: [], ...only(204, { entities_ids: [4], check_empty: true }) },
  },
  {
    id: 101,
    kind: 12,
    name: 'ContextHasEmptyValue',
    says: ['Explique para qué era el visado.', 'Please say what the visa was for.'],
    warns: onSave,
    config: only(14, { field: '$element.comments', check_empty: true }),
  },
  {
    id: 102,
    kind: 13,
    name: 'KmThreshold',
    says: ['Son más de 400 km en un viaje.', 'That is more than 400 km in one go.'],
    warns: onSave,
    config: { entities_ids: [2], threshold: 400 },
  },
  {
    id: 103,
    kind: 17,
    name: 'CompareAmount',
    says: ['¿Seguro que es menos de un euro?', 'Is it really less than one euro?'],
    warns: onSave,
    config: { entities_ids: [0, 1], operator: '<', amount_to_compare: 1 },
  },
  {
    id: 104,
    kind: 18,
    name: 'IncompatibleExpenses',
    says: ['La dieta con pernocta ya incluye el hotel.', 'The overnight allowance already covers the hotel.'],
    warns: onSave,
    config: {
      categories: [
        { id: 204, config: { incompatible_categories_ids: [151, 152] } },
        { id: 151, config: { incompatible_categories_ids: [204] } },
      ],
    },
  },
  {
    id: 105,
    kind: 19,
    name: 'IncompatibleCategoryAndCif',
    level: serious,
    says: ['La empresa no trabaja con ese comercio.', 'The company has no dealings with this merchant.'],
    warns: onSave,
    blocks: true,
    config: { cifs: ['B12345674'] },
  },
  {
    id: 106,
    kind: 20,
    name: 'ReportWithSameDate',
    ofReport: true,
    says: ['Coincide con las fechas de un viaje.', 'The dates are those of a travel.'],
    warns: onReport,
    config: { check_for_travel: true },
  },
  {
    id: 107,
    kind: 22,
    name: 'MaxExpensesAmountOnReport',
    ofReport: true,
    says: ['El informe supera los 6000 €.', 'The report is above 6000 €.'],
    warns: onReport,
    config: { limit_amount: 6000 },
  },
  {
    id: 108,
    kind: 23,
    name: 'ExpenseOcrChanges',
    says: ['Ha cambiado lo que se leyó en la foto.', 'You have changed what was read from the photo.'],
    warns: onSave,
    config: { entities_ids: [0, 1], controlled_fields: ['date', 'cif'], matches_number: 1, amount_tolerance: 10 },
  },
  {
    id: 109,
    kind: 24,
    name: 'DetachExpense',
    says: ['El gasto se queda sin centro de coste.', 'The expense loses its cost center.'],
    warns: onSave,
    config: { checkDetachCostCenter: true },
  },
  {
    id: 110,
    kind: 26,
    name: 'ExpenseDependency',
    ofReport: true,
    says: ['Hay un vuelo sin taxi ni tren.', 'There is a flight without taxi or train.'],
    warns: 'onReportUpdate',
    config: {
      expenses: [
        { origin_type: 'category', origin_id: 143, needed: [{ need_type: 'category', need_ids: [141, 142, 144] }] },
      ],
    },
  },
]

/** Most names follow a pattern; these don't, and some serve for the description too. */
const irregular: Record<string, [name: string, description?: string]> = {
  LimitAmount: ['LimitAmountByTypeOrCategoryFromReportOrDayAlertNameDescription'],
  NumberExpensesByCategoryAndDay: ['NumberExpensesByCategoryAndDayName', 'NumberExpensesByCategoryAndDayDescription'],
  UniqueMonthlyReport: ['UniqueMonthlyReportAlert'],
  ExpensePicUnreadable: ['ExpensePicUnreadableAlert'],
}

/**
 * A rule without an event to warn at gets an empty list and an inactive warning, as rule 92 does.
 * Rules for reports get an empty outer list of events, so their events stand only in the warning.
 * The message is one object used in both places, so changing one changes the other.
 */
const asStored = ({
  id,
  kind,
  name,
  level = notice,
  ofReport,
  says,
  warns,
  blocks,
  config,
}: Rule): AlertTypesCompany => {
  // 'KmThreshold' follows the pattern and gives 'KmThresholdAlertName' and
  // 'KmThresholdAlertDescription'. 'UniqueMonthlyReport' is listed with a single key, which then
  // serves as title and description alike.
  const [title, description = title] = irregular[name] ?? [`${name}AlertName`, `${name}AlertDescription`]
  const message: LocalizedMessage = { es: says[0], en: says[1] }
  return {
    id,
    company_id: 11,
    alert_types_id: kind,
    active: true,
    alert_level: level,
    element_type: ofReport ? 'App\\Model\\Report' : 'App\\Model\\Expense',
    alert_type: { id: kind, source: 'app', name: title, description },
    config: {
      when: ofReport ? [] : [onSave, 'onReportUpdate'],
      message,
      warning: { when: warns ?? [], active: warns !== undefined, blocking: blocks ?? false, message },
      ...config,
    },
  }
}

/** One rule of each kind; the sample's expenses break only the first. */
export const policy = (): AlertTypesCompany[] => rules.map(asStored)

/**
 * Roles 1 to 4 may view each rule, which makes 80 entries for the 20 rules. Role 5 gets none.
 */
export const policyPermissions = (): AlertTypesPermission[] =>
  rules.flatMap(({ id }) =>
    [1, 2, 3, 4].map((responsable_id) => ({
      alert_types_company_id: id,
      responsable_type: roleType,
      responsable_id,
      view: 1,
    })),
  )

/**
 * Read once at load and shared by all limit alerts, so it must not be changed through one of them.
 */
const aboveLimit = policy()[0]!.config.message

/** The alert of an expense above its limit, as the phone would have left it. */
export function limitAlert({ type_id, category_id, amount, date }: Expense, id: number): Alert | undefined {
  // A missing category becomes -1, which has no meal limit, and so falls back to 250.
  const threshold = mealLimits[category_id ?? -1] ?? limit
  // Only types 0 and 1 count, the same as the entities of the first rule. The limit itself is
  // still allowed: a dinner of 32 gives no alert, one of 32.50 does.
  if ((type_id !== 0 && type_id !== 1) || amount <= threshold) return undefined
  return {
    id,
    alert_types_id: 2,
    alert_types_company_id: 91,
    company_id: 11,
    level_id: serious.id,
    description: '',
    active: true,
    created_at: date ?? '',
    deleted_at: null,
    extra_data: { message: aboveLimit, amount, threshold },
  }
}
