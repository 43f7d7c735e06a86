import { getCurrentUser, getCurrentUserActiveCompany } from './current_user'
import type { SettingGroups } from './records/company'

type Group = Record<string, unknown>

/** The group that holds the key, whatever its value: the user's own goes before the company's. */
function findGroup(name: keyof SettingGroups, key: string): Group | undefined {
  const owners = [getCurrentUser(), getCurrentUserActiveCompany()]
  return owners.map((owner) => owner?.settings?.settings?.[name]).find((group) => group && Object.hasOwn(group, key))
}

/** What the company's administrators set for the user or the company; read afresh at every call. */
export class SettingsRepository {
  /**
   * User app, company app, user global, company global, then the default. A null hides the company's value of
   * the same kind; false, 0 and empty values are values.
   */
  getSettings<T = unknown>(key: string, byDefault?: T): T {
    return (this.getAppSettings(key) ?? this.getGlobalSettings(key) ?? byDefault) as T
  }

  getAppSettings(key: string): unknown {
    return this.formatSettings(findGroup('app', key), key)
  }

  getGlobalSettings(key: string): unknown {
    return this.formatSettings(findGroup('global', key), key)
  }

  formatSettings(group: Group | undefined, key?: string): unknown {
    if (!group || !key) return group ?? null
    const value = group[key] ?? null
    if (key !== 'expense_filters' || !value) return value
    return Object.entries(value).map(([name, filter]) =>
      name === 'reportStatus' ? { name, statusIds: filter } : { name, value: filter },
    )
  }
}

export const settingsRepository = new SettingsRepository()
