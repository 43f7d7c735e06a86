/** Objects kept in memory by key for the life of the run; emptied at every logout. */
export const Store = {
  setData(_key: string, _value: unknown): void {
    throw new Error('unbuilt')
  },
  getData<T extends object>(_key: string): T | null {
    throw new Error('unbuilt')
  },
  hasData(_key: string): boolean {
    throw new Error('unbuilt')
  },
  isEmpty(_key: string): boolean {
    throw new Error('unbuilt')
  },
  getAll(): Record<string, unknown> {
    throw new Error('unbuilt')
  },
  remove(_key: string): boolean {
    throw new Error('unbuilt')
  },
  clear(): void {
    throw new Error('unbuilt')
  },
}
