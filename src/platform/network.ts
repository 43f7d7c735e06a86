/** "none" without a network; otherwise its kind ("wifi", "4g" ...) or "unknown". */
export function connectionType(): string {
  if (!navigator.onLine) return 'none'
  const { connection } = navigator as Navigator & { connection?: { type?: string; effectiveType?: string } }
  return connection?.type ?? connection?.effectiveType ?? 'unknown'
}
