/**
 * Small values by key, kept on the device. They are read into memory once at the start, so reads are
 * synchronous; writes go out in order, and `saved()` resolves when all of them are on the device.
 */
export const keyValues = {
  getItem(_key: string): string | null {
    throw new Error('unbuilt')
  },
  setItem(_key: string, _value: string): void {
    throw new Error('unbuilt')
  },
  removeItem(_key: string): void {
    throw new Error('unbuilt')
  },
  /** Every key in use. */
  keys(): string[] {
    throw new Error('unbuilt')
  },
}

/** Reads the stored entries into memory; nothing else here works before. */
export async function loadKeyValues(): Promise<void> {}

/** Resolves when every write made so far is on the device; rejects when one could not be made. */
export async function saved(): Promise<void> {}

export function saveJSONInLocalStorage(_value: unknown, _key: string): void {
  throw new Error('unbuilt')
}

/** The default on a missing or unreadable entry. */
export function getJSONFromLocalStorage<T>(_key: string, _byDefault?: T): T {
  throw new Error('unbuilt')
}

export function getStringFromLocalstorage(_key: string): string | null {
  throw new Error('unbuilt')
}

/** Writes "last_sync_at", in UTC. */
export function saveLastSyncDate(_date?: Date): void {
  throw new Error('unbuilt')
}
