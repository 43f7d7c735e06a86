import { type AlertTypesCompany, type AlertTypesPermission, rulePermissionShape, ruleShape } from './alert'
import type { Catalogue } from './payment_method'
import { listIfAny, number, part, record, type Shape } from './shape'
import { type TaxModel, taxModelShape } from './tax_model'
import type { ZelCardProvider } from './zel_card'

/** A company of the user, with its plan and the user's link to it. */
export interface Company {
  id: number
  name: string
  cif?: string
  fiscal_address?: string
  postal_code?: string
  city?: string
  /** ISO 3166, two letters. */
  country_id?: string
  /** ISO 4217. */
  currency?: string
  distance_unit?: 'KM' | 'MI'
  /** For users without one of their own. */
  language?: string
  /** 1 = the free plan. */
  license_id?: number
  license?: { features?: { id: number }[] }
  pivot?: CompanyPivot
  settings?: { settings?: SettingGroups }
  catalogues?: Catalogue[]
  alert_types_company?: AlertTypesCompany[]
  alert_types_permissions?: AlertTypesPermission[]
  active_tax_models?: TaxModel[]
  zel_card_companies?: ZelCardCompany[]
  /** Kept by the phone: what it has asked of the server, by action. */
  action_permissions?: Record<string, { granted: boolean | number } | undefined>
}

export interface CompanyPivot {
  /** 1 = the user may use the app with this company. */
  app_access?: number
  id_role?: number
  /** -1 = none, null = the company's default. */
  allowance_tariff_id?: number | null
  cost_center_id?: number | null
}

export interface SettingGroups {
  app?: Record<string, unknown>
  global?: Record<string, unknown>
}

/** A programme of company payment cards. */
export interface ZelCardCompany {
  id: number
  provider: { id: ZelCardProvider; features?: { name: string }[] }
  provider_business_token?: string
}

export const companyShape: Shape<Company> = {
  id: number,
  license_id: number,
  license: record({ features: listIfAny({ id: number }) }),
  pivot: record<CompanyPivot>({
    app_access: number,
    id_role: number,
    allowance_tariff_id: number,
    cost_center_id: number,
  }),
  catalogues: listIfAny<Catalogue>({ id: number }),
  alert_types_company: listIfAny(ruleShape),
  alert_types_permissions: listIfAny(rulePermissionShape),
  active_tax_models: listIfAny(taxModelShape),
  zel_card_companies: listIfAny<ZelCardCompany>({ id: number, provider: part({}) }),
}
