import settings from 'virtual:settings'

/** Sends a report where the deployment wants it; nobody waits for it. */
export function sendReport(path: string, report: object): void {
  if (!settings.reports) return
  const headers = { 'content-type': 'application/json' }
  const request = { method: 'POST', headers, body: JSON.stringify(report), keepalive: true }
  fetch(`${settings.reports}/${path}`, request).catch(() => {})
}
