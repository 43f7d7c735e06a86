import * as binaryFiles from './binary_files'
import * as dataFiles from './data_files'
import { checkFileAccess, initialize } from './file_access'

/**
 * What the app keeps on the device beside small values: one file a list, in the folder of the account in use, and
 * pictures and documents. Operations on one file follow one another; a read changes nothing, a write is one durable
 * step.
 */
export const file_manager = { initialize, checkFileAccess, ...dataFiles, ...binaryFiles }
