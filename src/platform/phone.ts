import type { AppPlugin } from '@capacitor/app'
import type { CapacitorGlobal } from '@capacitor/core'
import type { Directory, FilesystemPlugin } from '@capacitor/filesystem'

/** The shell of an installed app is there before the app's own code. */
const shell = (globalThis as { Capacitor?: CapacitorGlobal }).Capacitor

/** Whether plugins of the shell answer in the browser's place. */
export const isPhone = shell?.isNativePlatform() ?? false
export const isIphone = shell?.getPlatform() === 'ios'

/**
 * A plugin, to be used on phones alone: browsers never load the shell's library. Of a plugin's package only the types are
 * imported; what else it holds is for browsers, or native. No plugin may be the result of an async function, nor be
 * awaited: it has a function of every name, "then" included.
 */
export function pluginOf<Plugin extends object>(name: string): Plugin {
  let plugin: Record<string, (...given: unknown[]) => unknown> | undefined
  const call =
    (method: string) =>
    async (...given: unknown[]) => {
      const { registerPlugin } = await import('@capacitor/core')
      plugin ??= registerPlugin<NonNullable<typeof plugin>>(name)
      return plugin[method]!(...given)
    }
  return new Proxy({}, { get: (_, method) => call(String(method)) }) as Plugin
}

/** For calls that nobody waits for, and whose failure nobody could do anything about. */
export const quietly = (call: Promise<unknown>): void => void call.catch(() => undefined)

/** For what a start waits for: a plugin that never answers keeps nobody from the app. */
export const inTime = (call: Promise<unknown>): Promise<unknown> =>
  Promise.race([call, new Promise((resolve) => setTimeout(resolve, 5000))])

export const phoneApp = pluginOf<AppPlugin>('App')

export const phoneFiles = pluginOf<FilesystemPlugin>('Filesystem')

export const inBase64 = (content: Blob): Promise<string> =>
  new Promise((resolve, reject) => {
    const reader = new FileReader()
    reader.onload = () => resolve(String(reader.result).split(',')[1]!)
    reader.onerror = () => reject(reader.error)
    reader.readAsDataURL(content)
  })

export const fromBase64 = (text: string): Uint8Array<ArrayBuffer> =>
  Uint8Array.from(atob(text), (character) => character.charCodeAt(0))

/** What lies here may be taken away by the phone at any time. */
export const cacheFolder = 'CACHE' as Directory.Cache
/** Out of everybody else's reach, and in no backup: on Android the whole app is in none. */
export const ownFolder = (isIphone ? 'LIBRARY_NO_CLOUD' : 'DATA') as Directory
