/** Sends a report to the sandbox, which shows it to whoever tests; nobody waits for it. */
export function sendReport(path: string, report: object): void {
  const headers = { 'content-type': 'application/json' }
  fetch(`/sandbox/${path}`, { method: 'POST', headers, body: JSON.stringify(report), keepalive: true }).catch(() => {})
}
