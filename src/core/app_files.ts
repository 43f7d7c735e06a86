import { activeEnvironment } from './config/global'

/** Files asked for before anybody needed them. */
const ahead = new Map<string, Promise<unknown>>()

/** Begins to read a file that will probably be needed. */
export function readAhead(path: string): void {
  const content = read(path)
  content.catch(() => undefined)
  ahead.set(path, content)
}

/** Reads a JSON file that ships with the app. */
export function readAppFile<T>(path: string): Promise<T> {
  const content = ahead.get(path)?.catch(() => read(path)) ?? read(path)
  ahead.delete(path)
  return content as Promise<T>
}

async function read(path: string): Promise<unknown> {
  const answer = await fetch(path, { signal: AbortSignal.timeout(activeEnvironment().timeout) })
  if (!answer.ok) throw new Error(`${path} could not be read: ${answer.status}`)
  return answer.json()
}
