/** Screen state that outlives a rendering but not the login; every value goes in and out as a copy. */
export class AppStatusManager {
  setStatus(_value: unknown, _path?: string | null): void {
    throw new Error('unbuilt')
  }
  unsetStatus(_path?: string): void {
    throw new Error('unbuilt')
  }
  // biome-ignore lint/suspicious/noExplicitAny: each path holds its own kind of record
  getStatus<T = any>(_path?: string | null, _byDefault?: T): T {
    throw new Error('unbuilt')
  }
  resetStatus(): void {
    throw new Error('unbuilt')
  }
}

export const appStatusManager = new AppStatusManager()
