import { activeEnvironment } from './config/global'

/** Reads a JSON file that ships with the app. */
export async function readAppFile<T>(path: string): Promise<T> {
  const answer = await fetch(path, { signal: AbortSignal.timeout(activeEnvironment().timeout) })
  if (!answer.ok) throw new Error(`${path} could not be read: ${answer.status}`)
  return answer.json()
}
