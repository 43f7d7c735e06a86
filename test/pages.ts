/** A page of the app beside the one that runs the test, with module instances of its own. */
export function openPage() {
  const frame = document.createElement('iframe')
  document.body.append(frame)
  const page = frame.contentWindow as Window & typeof globalThis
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
