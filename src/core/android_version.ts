import { globalConfig } from './config/global'

/** True when the phone runs an Android older than the given one; never on other phones. */
export function androidVersionLowerThan(version: string): boolean {
  const wanted = version.split('.').map(Number)
  for (const [place, part] of (globalConfig.android_version ?? '').split('.').entries()) {
    const difference = Number.parseInt(part, 10) - (wanted[place] ?? 0)
    if (Number.isNaN(difference)) return false
    if (difference !== 0) return difference < 0
  }
  return false
}
