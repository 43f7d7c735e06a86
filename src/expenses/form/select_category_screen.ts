import { getActiveCompanyId } from '../../core/current_user'
import { features } from '../../core/features'
import { file_manager } from '../../core/files/file_manager'
import { logError } from '../../core/logging'
import { ocr } from '../../core/receipt_reading'
import { modules } from '../../core/registry'
import { comesFromAnExternalSource } from '../external_source'

/** So many fit on the screen. */
const tiles = 12

/** The categories for a new expense; allowances take the last tile where the user has some. */
export async function load() {
  const withPhoto = Boolean(ocr.getData().local_path)
  const showAllowances = mayBeAllowance() && (await hasAllowances(withPhoto))
  const categories = await modules.categoryRepository.getCategoriesFromFile(null, showAllowances ? tiles - 1 : tiles)
  // Nobody can go on without any.
  const isPartial = categories.length === 0 && !(await file_manager.isAccountOnPhone())
  return { categories, showAllowances, withPhoto, isPartial }
}

/** Whether the new expense may be an allowance: not when a company card or the mail robot has made it. */
const mayBeAllowance = () =>
  features.hasFeature(features.FEATURE_ALLOWANCES, getActiveCompanyId()) && !comesFromAnExternalSource()

/** For a receipt that has just been photographed, only those that ask for one. */
async function hasAllowances(withPhoto: boolean): Promise<boolean> {
  const { findAllowance, tariffOfUser } = modules.allowanceRepository
  try {
    return Boolean(await findAllowance({ tariffs: tariffOfUser(), ...(withPhoto && { photo: true }) }))
  } catch (error) {
    logError(error, 'SELECT_CATEGORY_ERROR')
    return false
  }
}
