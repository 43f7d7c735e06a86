import { file_manager } from './file_manager'

/** The list in a file; empty as long as there is no file. */
export const readList = async <T>(name: string): Promise<T[]> => (await file_manager.findJSONInFile<T[]>(name)) ?? []
