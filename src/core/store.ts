let data: Record<string, unknown> = {}

/** Objects kept in memory by key for the life of the run. */
export const Store = {
  /** An empty value is not stored: `remove` takes a key away. */
  setData(key: string, value: unknown): void {
    if (key && value) data[key] = value
  },

  /** Null unless the key holds a record or a list. */
  getData<T extends object>(key: string): T | null {
    const value = data[key]
    return typeof value === 'object' ? (value as T | null) : null
  },

  hasData: (key: string): boolean => Object.hasOwn(data, key),

  getAll: (): Record<string, unknown> => data,

  /** False when the key was not there. */
  remove(key: string): boolean {
    return Store.hasData(key) && delete data[key]
  },

  clear(): void {
    data = {}
  },
}
