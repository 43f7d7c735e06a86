import { saved } from '../src/core/storage'

/** A page of the app beside the one that runs the test, with module instances of its own. */
export function openPage() {
  const frame = document.createElement('iframe')
  document.body.append(frame)
  const page = frame.contentWindow as Window & typeof globalThis
  // Under test each late import asks for it.
  Object.assign(page, { __vitest_browser_runner__: Reflect.get(window, '__vitest_browser_runner__') })
  let hasRestarted = false
  frame.addEventListener('load', () => {
    hasRestarted = true
  })
  return {
    window: page,
    /** A module by its path from the project's folder. */
    load: <Module>(path: string): Promise<Module> => new page.Function('path', 'return import(path)')(path),
    /** Ends the page as a phone ends an app: without a word to it. */
    kill: () => frame.remove(),
    hasRestarted: () => hasRestarted,
  }
}

/** Another page of whoever is logged in here, with its lists. */
export async function openFiles() {
  await saved()
  const page = openPage()
  const { loadKeyValues } = await page.load<typeof import('../src/core/storage')>('/src/core/storage.ts')
  const { file_manager: files } = await page.load<typeof import('../src/core/files/file_manager')>(
    '/src/core/files/file_manager.ts',
  )
  await loadKeyValues()
  await files.initialize()
  return { files, kill: page.kill }
}
