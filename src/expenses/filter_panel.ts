import './filters.css'
import { globalConfig } from '../core/config/global'
import { features } from '../core/features'
import type { Filter } from '../core/files/file_manager'
import { logError } from '../core/logging'
import type { Category } from '../core/records/category'
import { modules } from '../core/registry'
import { initDatePicker } from '../navigation/pickers'
import { dayjs } from '../ui/dates'
import { getLocalizedString } from '../ui/localization'
import { part } from '../ui/page'
import { getLocalizedKeyFromName, getVariableTranslationText } from '../ui/server_names'
import { loadPartialTemplate } from '../ui/templates'
import { fillDecimals } from '../ui/values/numbers'
import { getTemplateDataFormFilters } from '../ui/values/search_filters'
import { distanceUnit } from './amounts'

/** A value that the form offers. */
interface Choice {
  id: number
  text: string
  /** By which a change of language finds the text; a company's own names have none in the dictionary. */
  key: string
  chosen: boolean
  children?: Category[]
}

/** The list whose filters the form has begun with. */
let drawnFor: object | undefined

/**
 * Puts the form into the sheet, unless it is there with what the user has already chosen. When the list is shown anew,
 * choices that nobody has searched with are gone.
 */
export async function fillFilterPanel(list: { filters: Filter[] }): Promise<void> {
  const panel = part('.page-in-page')
  if (drawnFor === list && panel.querySelector('[data-form="search_filters"]')) return
  drawnFor = list
  try {
    await drawFilterForm(panel, list.filters)
  } catch (error) {
    drawnFor = undefined
    logError(error, 'HOME_DEFERRED_ERROR_6')
  }
}

async function drawFilterForm(panel: HTMLElement, filters: Filter[]): Promise<void> {
  const categories = await modules.categoryRepository.getCategoriesFromFile()
  const { getAllowancesFromFile, tariffOfUser } = modules.allowanceRepository
  const hasAllowances = features.hasFeature(features.FEATURE_ALLOWANCES)
  const allowances = hasAllowances ? await getAllowancesFromFile({ tariffs: tariffOfUser() }) : []
  const statuses = await modules.reportStatusRepository.getReportStatusesFromFile()
  const entries = [...categories, ...allowances]
  const chosen = getTemplateDataFormFilters(entries, statuses, filters)
  const among = (list: unknown, id: number) => Array.isArray(list) && list.includes(id)

  loadPartialTemplate('search_filters', panel, {
    types: typeChoices((id) => Boolean(chosen[`type_id_${id}`])),
    categories: entries.map(
      ({ id, name, ...rest }): Choice => ({
        id,
        ...labelOf(name, 'lang-category'),
        chosen: among(chosen.category_filter, id),
        ...('children' in rest && { children: rest.children }),
      }),
    ),
    reportStatuses: statuses.map(
      ({ id, name }): Choice => ({
        id,
        ...labelOf(name, 'lang-status'),
        chosen: among(chosen.reportStatus_filter, id),
      }),
    ),
    noReportChecked: chosen.noReportChecked,
    amount_from: fillDecimals(Number(chosen.amount_from), 2, true),
    amount_to: chosen.amount_to ? fillDecimals(Number(chosen.amount_to), 2, true) : '',
  })
  // The first time, the sheet has opened before there was anything to name it by.
  panel.ariaLabel = getLocalizedString('lang-search-filters')
  const day = (value: unknown, byDefault: dayjs.Dayjs) => String(value ?? byDefault.format('YYYY-MM-DD'))
  await Promise.all([
    initDatePicker('.datepicker-from', day(chosen.date_from, dayjs().subtract(1, 'year'))),
    initDatePicker('.datepicker-to', day(chosen.date_to, dayjs())),
  ])
}

/** The text for a name that the server gave, and its key. */
const labelOf = (name: string, kind: string) => ({
  key: getLocalizedKeyFromName(`${kind}-${name}`),
  text: getVariableTranslationText(name, kind),
})

function typeChoices(isChosen: (id: number) => boolean): Choice[] {
  const { ticket, factura, km, dieta } = globalConfig.tickets.types
  const keys: [id: number, key: string][] = [
    [ticket, 'lang-ticket'],
    [factura, 'lang-bill'],
    [km, distanceUnit() === 'MI' ? 'lang-miles' : 'lang-kilometres'],
    [dieta, 'lang-allowances'],
  ]
  return keys.map(([id, key]) => ({ id, key, text: getLocalizedString(key), chosen: isChosen(id) }))
}
