import { file_manager } from './file_manager'

/** The list in a file; empty as long as there is no file. */
export async function readList<T>(name: string): Promise<T[]> {
  const exists = () => file_manager.existsFile(`${name}.json`)
  if (!(await exists())) return []
  try {
    return await file_manager.readJSONFromFile<T[]>(name)
  } catch (error) {
    // A damaged one has been set aside, and the server's list is on its way.
    if (await exists()) throw error
    return []
  }
}
