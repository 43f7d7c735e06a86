import { globalConfig } from './config/global'
import { compareVersions } from './versions'

/** True when the phone runs an Android older than the given one; never on other phones. */
export function androidVersionLowerThan(version: string): boolean {
  const { android_version = '' } = globalConfig
  return /^\d/.test(android_version) && compareVersions(android_version, version) < 0
}
