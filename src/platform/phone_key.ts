import { fromBase64, inBase64 } from './phone'

const name = 'database'

/**
 * The key that everything is encrypted with, from the phone's own key store: it lies nowhere beside the data, and leaves
 * the phone in no backup. The first start makes it.
 */
export async function keyOfPhone(): Promise<CryptoKey> {
  const { KeychainAccess, SecureStorage } = await import('@aparajita/capacitor-secure-storage')
  let key = await SecureStorage.getItem(name)
  if (!key) {
    await SecureStorage.setDefaultKeychainAccess(KeychainAccess.afterFirstUnlockThisDeviceOnly)
    // A locked key store gives none either, and another key in the place of the right one would cost its user everything.
    await SecureStorage.setItem('test', 'open')
    if ((await SecureStorage.getItem('test')) !== 'open') throw new Error('The phone keeps its keys locked')
    key = await inBase64(new Blob([crypto.getRandomValues(new Uint8Array(32))]))
    await SecureStorage.setItem(name, key)
  }
  return crypto.subtle.importKey('raw', fromBase64(key), 'AES-GCM', false, ['encrypt', 'decrypt'])
}
