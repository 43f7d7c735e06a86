/**
 * Opens a page of the phone's settings: "application_details", "location" ... A browser keeps them out of the
 * page's reach, so the window says where they are.
 */
export function openSettingsPage(name: string): void {
  const page = window.open('', '_blank')
  if (!page) return
  page.document.title = `Settings: ${name}`
  page.document.body.textContent = 'What this app may use is set in the browser, beside the address of its page.'
}
