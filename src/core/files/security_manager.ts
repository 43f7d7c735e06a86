import { settingsRepository } from '../settings'

export const security_manager = {
  /** What the company's setting "encrypt_app_files" says; the files are encrypted whatever it says. */
  activated: false,
  initialize(): void {
    security_manager.configureActivationFromSettings()
  },
  /** Again whenever the user has been read anew. */
  configureActivationFromSettings(): void {
    security_manager.activated = Boolean(settingsRepository.getSettings('encrypt_app_files'))
  },
  isActive: (): boolean => security_manager.activated,
}
