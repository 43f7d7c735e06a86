const partsOf = (version: string): number[] => version.split('.').map((part) => Number(part) || 0)

/** 1 when the first version is the newer one, -1 when it is the older, else 0. "1.0" is "1.0.0". */
export function compareVersions(one: string, other: string): number {
  const [parts, others] = [partsOf(one), partsOf(other)]
  for (let place = 0; place < Math.max(parts.length, others.length); place += 1) {
    const difference = (parts[place] ?? 0) - (others[place] ?? 0)
    if (difference !== 0) return Math.sign(difference)
  }
  return 0
}
