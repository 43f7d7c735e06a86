/** The app's encrypted records, read and written by nothing but the browser's own calls. */

interface Sealed {
  /**
   * Decryption needs the same iv that encrypted the bytes, so the two are stored together.
   */
  iv: BufferSource
  bytes: BufferSource
}

type Room = 'entries' | 'files'

/**
 * The handlers must be set in the same turn as the request, before its event can fire.
 */
const done = <T>(request: IDBRequest<T>): Promise<T> =>
  new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result)
    request.onerror = () => reject(request.error)
  })

export async function openRecords() {
  // Without a version this opens the database as it stands. If there were none, an empty one would
  // be made and the first transaction would fail for want of its store.
  const database = await done(indexedDB.open('app'))
  // Each call starts a read-only transaction of its own.
  const store = (name: Room | 'keys') => database.transaction(name).objectStore(name)
  const key: CryptoKey = await done(store('keys').get('own'))
  const open = async ({ iv, bytes }: Sealed) =>
    new TextDecoder().decode(await crypto.subtle.decrypt({ name: 'AES-GCM', iv }, key, bytes))

  return {
    async read(room: Room, name: string): Promise<string | undefined> {
      const sealed: Sealed | undefined = await done(store(room).get(name))
      // A missing record gives undefined and is not decrypted.
      return sealed && open(sealed)
    },

    /** A long one lies in parts. */
    async readList<T>(name: string): Promise<T[]> {
      const files = store('files')
      const file: Sealed | { parts: string[] } | undefined = await done(files.get(name))
      if (!file) return []
      // The parts are asked for all at once, before any decrypting, as the transaction closes once
      // it has no requests left. Parts "a" and "b" of "x.json" lie under "x.json/a" and
      // "x.json/b".
      const records = 'parts' in file ? file.parts.map((id) => done<Sealed>(files.get(`${name}/${id}`))) : [file]
      // Promise.all keeps the order of the parts, and flat joins their lists; it also unwraps the
      // one list of an undivided file.
      return (await Promise.all(records.map(async (record) => JSON.parse(await open(await record))))).flat()
    },

    async readAll(room: Room): Promise<Map<string, string>> {
      const records = store(room)
      // Both come from one transaction and in the order of the keys, so a name and its record
      // share an index.
      const [names, sealed] = await Promise.all([done(records.getAllKeys()), done<Sealed[]>(records.getAll())])
      const texts = await Promise.all(sealed.map(open))
      return new Map(names.map((name, index) => [String(name), texts[index]!]))
    },

    async write(room: Room, name: string, text: string): Promise<void> {
      // AES-GCM must not see the same iv twice under one key, so each write draws a new one.
      const iv = crypto.getRandomValues(new Uint8Array(12))
      const bytes = await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, key, new TextEncoder().encode(text))
      // Opened after the encryption: a transaction left without requests during that wait would
      // have closed by itself.
      const transaction = database.transaction(room, 'readwrite', { durability: 'strict' })
      transaction.objectStore(room).put({ iv, bytes }, name)
      transaction.commit()
      await new Promise((resolve, reject) => {
        transaction.oncomplete = resolve
        transaction.onabort = () => reject(transaction.error)
      })
    },
  }
}

/** The lists of whoever is logged in, and the small values beside them. */
export async function openAccount() {
  const records = await openRecords()
  const entries = await records.readAll('entries')
  // For account "u1", "tickets" is read from "u1/tickets.json". The account is the one found when
  // the entries were read.
  const list = <T>(name: string) => records.readList<T>(`${entries.get('account')}/${name}.json`)
  return { entries, list }
}
