import { get, set, unset } from 'lodash-es'

/** A copy through JSON text: what has no text there can't be stored. */
const copyOf = (value: unknown) => JSON.parse(JSON.stringify(value))

/** Screen state that outlives a rendering but not the login; every value goes in and out as a copy. */
export class AppStatusManager {
  private data: object = {}

  setStatus(value: unknown, path?: string | null): void {
    const copy = copyOf(value)
    if (path) set(this.data, path, copy)
    else this.data = copy
  }

  /** For a long list that nobody changes any more: only who reads it gets a copy. */
  keepStatus(value: unknown, path: string): void {
    set(this.data, path, value)
  }

  unsetStatus(path?: string): void {
    if (path) unset(this.data, path)
  }

  /** The default, else an empty record, where nothing is stored; a stored null is a value. */
  // biome-ignore lint/suspicious/noExplicitAny: each path holds its own kind of record
  getStatus<T = any>(path?: string | null, byDefault: T = {} as T): T {
    return copyOf(path ? get(this.data, path, byDefault) : this.data)
  }

  resetStatus(): void {
    this.setStatus({})
  }
}

export const appStatusManager = new AppStatusManager()
