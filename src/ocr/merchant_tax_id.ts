import { settingsRepository } from '../core/settings'
import { normalizeCif, type TaxId } from '../ui/values/tax_ids'

/** A tax id that an engine has found on a receipt. */
export interface TaxIdCandidate {
  value: string
  /** Two letters. */
  country?: string
  info?: { valid?: boolean }
}

/** The merchant's: a receipt often names the customer's company too. */
export function selectBestCandidateCif(identities: TaxIdCandidate[], currentCompanyCif: TaxId): string | null {
  const mayBeOwn = settingsRepository.getSettings('allow_cif_from_same_company', false)
  const candidates = identities.filter(
    ({ value }) => mayBeOwn || normalizeCif(value) !== normalizeCif(currentCompanyCif),
  )
  return (candidates.find(({ info }) => info?.valid === true) ?? candidates[0])?.value ?? null
}
