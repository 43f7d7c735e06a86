import type { AdvancePayment, AdvancePaymentLine } from '../src/core/records/advance_payment.ts'
import type { Allowance } from '../src/core/records/allowance.ts'
import type { Banner } from '../src/core/records/banner.ts'
import type { Card } from '../src/core/records/card.ts'
import type { Category } from '../src/core/records/category.ts'
import type { Company, CompanyPivot, SettingGroups } from '../src/core/records/company.ts'
import type { CostCenter } from '../src/core/records/cost_center.ts'
import type { Country } from '../src/core/records/country.ts'
import type { Department } from '../src/core/records/department.ts'
import type { Device } from '../src/core/records/device.ts'
import type { Entity } from '../src/core/records/entity.ts'
import type { Expense } from '../src/core/records/expense.ts'
import type { ExternalListItem, FieldRelationshipRow } from '../src/core/records/field.ts'
import type { Movement } from '../src/core/records/movement.ts'
import type { Notification } from '../src/core/records/notification.ts'
import type { PaymentMethod } from '../src/core/records/payment_method.ts'
import type { Report } from '../src/core/records/report.ts'
import type { ReportStatus } from '../src/core/records/report_status.ts'
import type { ReportType } from '../src/core/records/report_type.ts'
import type { ActionPermission, ReportStatusPermission, Role } from '../src/core/records/role.ts'
import type { TaxModel } from '../src/core/records/tax_model.ts'
import type { Travel } from '../src/core/records/travel.ts'
import type { Delegation } from '../src/core/records/user.ts'
import type { UsualRoute } from '../src/core/records/usual_route.ts'
import type { VehicleType } from '../src/core/records/vehicle_type.ts'
import type { Workflow } from '../src/core/records/workflow.ts'
import type { ZelCardMccGroup } from '../src/core/records/zel_card.ts'
import type { Reconciliation } from './sample/movements.ts'
import type { OwnedMovement, OwnedZelCard } from './sample/zel_cards.ts'
import type { Signature } from './workflow.ts'

/** Everything the service stores; `GET /sandbox/state` shows it. */
export interface State extends Catalogues {
  users: Person[]
  companies: Company[]
  roles: Role[]
  delegations: Delegation[]
  cards: Owned<Card>[]
  /** The bank's side of the cards, and what has been reconciled. */
  movements: Movement[]
  reconciliations: Reconciliation[]
  zel_cards: OwnedZelCard[]
  zel_card_movements: OwnedMovement[]
  mcc_groups: ZelCardMccGroup[]
  expenses: Expense[]
  reports: Report[]
  report_statuses_permissions: ReportStatusPermission[]
  /** Of steps that several people take together. */
  signatures: Signature[]
  advance_payments: AdvancePayment[]
  advance_payment_lines: AdvancePaymentLine[]
  travels: Owned<Travel>[]
  usual_routes: Owned<UsualRoute>[]
  field_relationships: (FieldRelationshipRow & { company_id: number })[]
  notifications: Notification[]
  devices: Device[]
  banners: SentBanner[]
  pictures: Picture[]
  /** Documents that were attached to expenses; their names are their paths. */
  files: Picture[]
  documents: SignedDocument[]
  /** What people have corrected on receipts, by merchant; only the phone knows their form. */
  receipt_templates: { iks: unknown; cif: string; ocr_version: string; company_id: number }[]
  crash_reports: unknown[]
  analytics: unknown[]
  /** How long an access token lives. */
  token_seconds: number
  /** The host name of the French accounts: not the one under which they were looked up. */
  french_host?: string
  /** When the state was made, and when something of a user has changed since, by user id; UTC. */
  started: string
  changed: Record<string, string>
  /** The last number that each kind of record was given. */
  last_ids: Record<string, number>
}

/** What companies keep and phones only read. */
export interface Catalogues {
  departments: Department[]
  report_statuses: ReportStatus[]
  workflows: Workflow[]
  report_types: ReportType[]
  entities: Entity[]
  categories: Category[]
  cost_centers: CostCenter[]
  countries: Country[]
  tax_models: TaxModel[]
  payment_methods: PaymentMethod[]
  external_lists: ExternalListItem[]
  allowances: Allowance[]
  vehicle_types: VehicleType[]
  advance_payment_statuses: ReportStatus[]
}

type Owned<T> = T & { user_id: number }

/** A user as the service keeps it. */
export interface Person {
  id: number
  name: string
  email: string
  password: string
  /** Which of the two hosts serves the account. */
  host: 'es' | 'fr'
  login: 'password' | 'two-factor' | 'sign-on'
  /** An administrator can switch a user off. */
  active: boolean
  failed_logins: number
  status_id: number
  id_role: number
  language: string | null
  active_company: number | null
  pop_checked: number
  tyc_checked: number
  company_type_id: number
  distance_unit_price: number
  companies: (CompanyPivot & { id: number })[]
  departments: { id: number; app_access: number; id_role: number | null }[]
  actions_permissions: ActionPermission[]
  settings: SettingGroups
  traveler_id?: number
  last_login_date?: string
}

/** For one person. */
export interface SentBanner extends Banner {
  user_id: number
}

export interface Picture {
  name: string
  type: string
  bytes: Buffer
}

interface SignedDocument {
  id: string
  name: string
  pages: number
  complete: boolean
}

export const personBy = (state: State, email = '') =>
  state.users.find((one) => one.email === email.trim().toLowerCase())

/** The phones of a user have something to fetch. */
export function touch(state: State, user: number): void {
  state.changed[user] = utc()
}

export const utc = () => new Date().toISOString().slice(0, 19).replace('T', ' ')

/** "e12" after "e11": ids of records are texts. One that was deleted leaves its id to nobody. */
export function nextId({ last_ids }: State, letter: string, rows: { _id: string }[]): string {
  last_ids[letter] = 1 + Math.max(last_ids[letter] ?? 0, ...rows.map((row) => Number(row._id.slice(1))))
  return letter + last_ids[letter]
}
