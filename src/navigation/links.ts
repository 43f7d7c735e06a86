/** A link that contains `word` is handed to `open`; several may match. */
export interface LinkHandler {
  word: string
  open: (url: string) => unknown
}

export function addLinks(_handlers: LinkHandler[]): void {
  throw new Error('unbuilt')
}

/** Links that arrive while nobody is logged in. */
export function addLoggedOutLink(_handler: (url: string) => unknown): void {
  throw new Error('unbuilt')
}

/** Every link of the app's scheme ends here. */
export function handleOpenURL(_url: string): void {
  throw new Error('unbuilt')
}
export function getDepartmentAndCompanyFromDeeplinkingUrl(_url?: string): { department?: string; company?: string } {
  throw new Error('unbuilt')
}
export function showContentUnavailableModal(): void {
  throw new Error('unbuilt')
}
