import { file_manager } from './file_manager'

/** The list in a file; empty as long as there is no file. An unreadable one rejects. */
export async function readList<T>(name: string): Promise<T[]> {
  return (await file_manager.existsFile(`${name}.json`)) ? file_manager.readJSONFromFile<T[]>(name) : []
}
