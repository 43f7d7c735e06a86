/** The logged-in user as the profile calls give it; kept as "current_user". */
export interface User {
  id: number
  name: string
  email: string
  /** 2 = registered. */
  status_id: number
  id_role?: number | string
  language?: string
  pop_checked?: boolean
  tyc_checked?: boolean
  active_company?: number | null
  companies?: Company[]
  settings?: { settings?: SettingGroups }
}

export interface SettingGroups {
  app?: Record<string, unknown>
  global?: Record<string, unknown>
}

export interface Company {
  id: number
  name: string
  language?: string
  pivot?: { app_access?: number; id_role?: number | string; allowance_tariff_id?: number }
  license?: { features?: { id: number }[] }
  license_id?: number
  settings?: { settings?: SettingGroups }
}
