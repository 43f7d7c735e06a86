export const security_manager = {
  /** What the company's setting "encrypt_app_files" says; the files are encrypted whatever it says. */
  activated: false,
  initialize(): void {
    throw new Error('unbuilt')
  },
  configureActivationFromSettings(): void {
    throw new Error('unbuilt')
  },
  isActive(): boolean {
    throw new Error('unbuilt')
  },
}
