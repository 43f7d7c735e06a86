/** What the company's administrators set for the user or the company. */
export const settingsRepository = {
  /** User app, company app, user global, company global, then the default. */
  getSettings<T = unknown>(_key: string, _byDefault?: T): T {
    throw new Error('unbuilt')
  },
}
