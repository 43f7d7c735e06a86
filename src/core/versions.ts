const partsOf = (version: string): number[] => version.split('.').map((part) => Number(part) || 0)

/** 1 when the current version is the newer one, -1 when it is the older, else 0. "1.0" is "1.0.0". */
export function compareVersions(currentAppVersion: string, lastAppVersion: string): number {
  const [current, last] = [partsOf(currentAppVersion), partsOf(lastAppVersion)]
  for (let place = 0; place < Math.max(current.length, last.length); place += 1) {
    const difference = (current[place] ?? 0) - (last[place] ?? 0)
    if (difference !== 0) return Math.sign(difference)
  }
  return 0
}
