export interface Text {
  key: string
  value: string
}
export interface Language {
  code: string
  label: string
}

/** Chooses the language at the start and loads its dictionary. */
export function localize(): Promise<Text[]> {
  throw new Error('unbuilt')
}
export function getAvailableLanguages(): Promise<Language[]> {
  throw new Error('unbuilt')
}
export function getDictionary(_lang?: string, _available?: (string | Language)[]): Promise<Text[]> {
  throw new Error('unbuilt')
}
export function getCurrentLanguage(): string {
  throw new Error('unbuilt')
}
export function getUserDeviceLanguage(): string {
  throw new Error('unbuilt')
}
export function isLangAvailable(_code: string): boolean {
  throw new Error('unbuilt')
}
export function getFullLanguageCode(_code: string): string {
  throw new Error('unbuilt')
}
/** False when the language is not available. */
export function changeCurrentLanguage(_code: string): Promise<boolean> {
  throw new Error('unbuilt')
}
/** Re-translates what the page shows. */
export function setLocalizedTexts(_dictionary: Text[]): void {
  throw new Error('unbuilt')
}
export function getLocalizedString(_key: string, _fallback?: string, _params?: Record<string, unknown>): string {
  throw new Error('unbuilt')
}
export function getLocalizedKeyFromName(_name: string): string {
  throw new Error('unbuilt')
}
export function getVariableTranslationText(_name: string, _key: string): string {
  throw new Error('unbuilt')
}
