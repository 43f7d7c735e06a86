export interface Filter {
  name: string
  // biome-ignore lint/suspicious/noExplicitAny: each filter has its own kind of value
  value?: any
  statusIds?: unknown[]
}

/**
 * The lists kept on the device, one encrypted file each, in the folder of the account in use.
 * Operations on one file follow one another; a read changes nothing, a write is one durable step.
 */
export const file_manager = {
  /** Whether the app may use its files. */
  initialize(): Promise<boolean> {
    throw new Error('unbuilt')
  },
  /** Rejects on a missing or unreadable file: ask `existsFile` first. */
  readJSONFromFile<T = unknown>(_name: string): Promise<T> {
    throw new Error('unbuilt')
  },
  /** Lists are sorted descending by the order key ("date" when absent; null leaves the order). */
  writeJSONInFile<T>(_name: string, _data: T, _orderKey?: string | null, _skipOrder?: boolean): Promise<T> {
    throw new Error('unbuilt')
  },
  /**
   * Reads, changes and writes a list as one step: whoever changes `tickets`, `reports` or another list uses it.
   * A missing file counts as the empty list, an unreadable one rejects and stays as it is.
   */
  changeJSONInFile<T>(
    _name: string,
    _change: (records: T[]) => T[] | Promise<T[]>,
    _orderKey?: string | null,
  ): Promise<T[]> {
    throw new Error('unbuilt')
  },
  /** Where a list lies: within the folder of the account, and of the delegation in a delegated session. */
  getFileName(_name: string): string {
    throw new Error('unbuilt')
  },
  /** With its extension: "tickets.json", or a picture's name. */
  existsFile(_name: string): Promise<unknown> {
    throw new Error('unbuilt')
  },
  filterBy<T>(_list: T[], _filters: Filter[]): T[] {
    throw new Error('unbuilt')
  },
  groupBy<T>(_list: T[], _grouping: string, _dateField?: string): Record<string, T[]> {
    throw new Error('unbuilt')
  },
  findById<T>(_list: T[], _id: unknown): T | Record<string, never> {
    throw new Error('unbuilt')
  },
  b64toBlob(_base64: string, _contentType?: string, _sliceSize?: number): Blob {
    throw new Error('unbuilt')
  },
  /** Resolves with the written file's local URL. */
  saveImageOnLocalFS(_name: string, _data: Blob): Promise<string> {
    throw new Error('unbuilt')
  },
  deleteLocalImage(_name: string): Promise<void> {
    throw new Error('unbuilt')
  },
  getImgDataUrl(_name: string): Promise<string> {
    throw new Error('unbuilt')
  },
  getFileURL(_name: string): Promise<string> {
    throw new Error('unbuilt')
  },
  downloadRemoteImage(_url: string, _name: string): Promise<string> {
    throw new Error('unbuilt')
  },
  chooseFileToUpload(): Promise<File> {
    throw new Error('unbuilt')
  },
  openFile(_url: string, _attachmentType?: string): Promise<void> {
    throw new Error('unbuilt')
  },
}
