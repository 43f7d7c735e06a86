/** Whatever lies on the device is encrypted, each record by itself. */

export interface Content {
  bytes: BufferSource
  /** The MIME type of a picture or document. */
  type?: string
}

export interface Sealed extends Content {
  iv: BufferSource
}

export async function seal(key: CryptoKey, { bytes, type }: Content): Promise<Sealed> {
  const iv = crypto.getRandomValues(new Uint8Array(12))
  return { iv, type, bytes: await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, key, bytes) }
}

export async function unseal(key: CryptoKey, { iv, bytes, type }: Sealed): Promise<Content> {
  return { type, bytes: await crypto.subtle.decrypt({ name: 'AES-GCM', iv }, key, bytes) }
}

/** Trying again doesn't help: the key doesn't fit, or the browser has lost the bytes. */
export const isUnreadable = (error: unknown): boolean =>
  ['OperationError', 'NotReadableError'].includes((error as Error | undefined)?.name ?? '')
