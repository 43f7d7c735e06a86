import { activeEnvironment, globalConfig } from '../core/config/global'
import { getActiveCompanyId, getCurrentUser } from '../core/current_user'
import { isOpened } from '../core/files/file_access'
import { security_manager } from '../core/files/security_manager'
import { settingsRepository } from '../core/settings'
import { getStringFromLocalstorage } from '../core/storage'
import { hasKey } from '../platform/database'
import { device } from '../platform/device'
import { connectionType } from '../platform/network'
import { dayjs } from '../ui/dates'

const unknown = 'N/A'
const noDevice = 'N/A (web)'

/** What the status page shows. A source that fails or is missing leaves its fallback: the page is for troubled apps. */
export function collectData() {
  return { ...synchronization(), ...alertEngine(), ...environment(), ...userAtWork(), ...phone(), ...fileStore() }
}

function attempt<T>(read: () => T | null | undefined, fallback: T): T {
  try {
    return read() ?? fallback
  } catch {
    return fallback
  }
}

function synchronization() {
  const at = dayjs.utc(getStringFromLocalstorage('last_sync_at')).local()
  return at.isValid()
    ? { lastSync: at.format('YYYY-MM-DD HH:mm:ss'), syncAgo: at.fromNow() }
    : { lastSync: unknown, syncAgo: '' }
}

/** An engine from outside, which some builds bring along. */
interface AlertEngineAdapter {
  _initialized?: boolean
  _configProvider?: { configs?: { active?: boolean }[] }
  _registry?: { size?: number }
}

function alertEngine() {
  const { ZelAlertEngine, alertEngineAdapter: adapter } = globalThis as {
    ZelAlertEngine?: unknown
    alertEngineAdapter?: AlertEngineAdapter
  }
  const configs = attempt(() => adapter?._configProvider?.configs, [])
  return {
    alertEngineLoaded: ZelAlertEngine !== undefined,
    alertInitialized: Boolean(adapter?._initialized),
    alertPlugins: attempt(() => adapter?._registry?.size, 0),
    alertSourceConfigs: attempt(() => {
      const user = getCurrentUser()
      return user?.companies?.find(({ id }) => String(id) === String(user.active_company))?.alert_types_company?.length
    }, 0),
    alertConfigs: configs.length,
    alertActiveConfigs: configs.filter(({ active }) => active).length,
  }
}

const environment = () => ({
  mode: globalConfig.mode,
  // Without a host of its own, the service has that of the page.
  apiHost: attempt(() => activeEnvironment().host || activeEnvironment().host_v2, unknown),
  appVersion: globalConfig.app_version,
  debug: globalConfig.debug,
})

function userAtWork() {
  const user = attempt(getCurrentUser, undefined)
  const companies = user?.companies ?? []
  const activeId = attempt(getActiveCompanyId, -1)
  const company = activeId === -1 ? companies[0] : companies.find(({ id }) => id === activeId)
  return {
    userName: user?.name ?? unknown,
    userId: user?.id ?? unknown,
    companyName: company?.name ?? unknown,
    companyId: company?.id ?? unknown,
  }
}

const phone = () => ({
  model: attempt(() => device.model, noDevice),
  platform: attempt(() => device.platform, noDevice),
  osVersion: attempt(() => device.version, noDevice),
  shellVersion: attempt(() => device.shellVersion, noDevice),
  network: attempt(connectionType, noDevice),
})

const fileStore = () => ({
  fsInitialized: isOpened(),
  smKeysGenerated: hasKey(),
  smActivated: security_manager.activated,
  smSettingRaw: attempt(
    () => JSON.stringify(settingsRepository.getSettings('encrypt_app_files') ?? undefined),
    'unset',
  ),
})
