import { getCurrentUser } from './current_user'
import { logError } from './logging'
import type { Company } from './records/company'

/** The features of the company's plan, by the server's ids. */
export class Features {
  readonly FEATURE_REPORT_STATUS = 1
  readonly FEATURE_UNLIMITED_USERS = 2
  readonly FEATURE_COST_CENTERS = 3
  readonly FEATURE_MULTI_CURRENCY = 4
  readonly FEATURE_THRESHOLD = 5
  readonly FEATURE_APP_VALIDATION = 8
  readonly FEATURE_PT_BUSINESS = 9
  readonly FEATURE_ALERTS = 10
  readonly FEATURE_ALLOWANCES = 11
  readonly FEATURE_DELEGATIONS = 16
  readonly FEATURE_CARDS = 17
  readonly FEATURE_CONCILIATIONS = 18
  readonly FEATURE_APP_CONCILIATIONS = 21
  readonly FEATURE_USUAL_ROUTES = 22
  readonly FEATURE_APP_ALERTS = 23
  readonly FEATURE_APP_DELEGATIONS = 24
  readonly FEATURE_TOLERANCE_ON_CONCILIATIONS = 25
  readonly FEATURE_ZEL_CARDS = 26
  readonly FEATURE_REPORT_TYPES = 28
  readonly FEATURE_ADVANCE_PAYMENTS = 29
  readonly VEHICLE_TYPES_FEATURE = 33
  readonly TRAVEL_FEATURE = 35
  readonly ROUNDTRIP_FEATURE = 40
  readonly USUAL_ROUTES_V2 = 47
  readonly MAP_KM_FEATURE = 48
  readonly ATTACHMENTS_FEATURE = 51
  readonly FEATURE_CUSTOM_FIELD_RELATIONSHIPS = 53
  readonly NOTIFICATIONS_WITH_PUSHER = 55
  readonly APP_CHECK_REPORT_STATUS_PERMISSIONS = 56
  readonly ADVANCE_PAYMENT_REPORT_ATTACH_FEATURE = 57
  readonly FEATURE_BANNERS = 58

  /** Without a company id the user's first company decides. */
  hasFeature(id: number, companyId?: number): boolean {
    try {
      const companies = getCurrentUser()?.companies
      const company = companyId ? companies?.find((each) => each.id === companyId) : companies?.[0]
      return this.companyHasFeature(id, company)
    } catch (error) {
      logError(error, 'HAS_FEATURE_ERROR')
      return false
    }
  }

  hasFeatureInAnyCompany(id: number, companies: Company[]): boolean {
    return companies.some((company) => this.companyHasFeature(id, company))
  }

  companyHasFeature(id: number, company: Company | undefined): boolean {
    return company?.license?.features?.some((feature) => feature.id === id) ?? false
  }

  /** Whether each report status has permissions of its own. */
  newPermissionsChecks(): boolean {
    return this.hasFeature(this.APP_CHECK_REPORT_STATUS_PERMISSIONS)
  }
}

export const features = new Features()
