import { isEqual } from 'lodash-es'
import { statusTypeNames } from '../core/records/report_status'
import { controller } from '../core/registry'
import { sessionAtWork } from '../core/session_at_work'
import { settingsRepository } from '../core/settings'
import { addPanelActions } from '../navigation/panel_buttons'
import { pipController } from '../navigation/panels'
import { getLocalizedString } from '../ui/localization'
import { loader, part } from '../ui/page'
import { addSelectionActions } from '../ui/selector/selection_actions'
import { selectorWithSearch } from '../ui/selector/selector_with_search'
import { appStatusManager } from '../ui/status_store'
import { loadPartialTemplate } from '../ui/templates'
import { explainTeamFailure } from './team_failures'
import {
  changed,
  clearedFilters,
  companyText,
  currentFilters,
  knownStatuses,
  setFilters,
  statusText,
  type TeamFilters,
  teamCompanies,
  teamDepartments,
  textsOf,
  userText,
  withStatuses,
} from './team_filters'
import { listNamed, type TeamList, teamLists } from './team_lists'
import { dropPages, searchUsersForFilter, statusesOf } from './team_pages'

const leftPane = () => part('.page-in-page .js-left-container')
const rightPane = () => part('.page-in-page .js-right-container')
const nameInput = () => leftPane().querySelector<HTMLInputElement>('input[name="name"]')

/** What the list behind the panel has been asked for. */
let shown: TeamFilters

export function fillFilterPanel(list: TeamList, filters: TeamFilters): void {
  shown = filters
  loadPartialTemplate('navigable_page_in_page', part('.page-in-page'), {
    actionButton: { text: getLocalizedString('lang-filter'), action: list.filterAction },
  })
  draw(list, currentFilters(list).name)
}

function draw(list: TeamList, name?: string): void {
  const filters = currentFilters(list)
  loadPartialTemplate('myTeamFilters', leftPane(), {
    ...list,
    name,
    filtersInTemplate: textsOf(list, filters),
    mayRemoveCompany: filters.company && settingsRepository.getSettings('my_team_filter_by_all_companies', false),
  })
  // A choice counts from now on, whether its user searches with it or not.
  part('.page-in-page .js-left-header .js-search-filters').classList.toggle('visibility-h', !isEqual(filters, shown))
}

/** Takes over a choice, or its removal; what it doesn't go with leaves the filters. False when it can't be had. */
async function choose(list: TeamList, filter: string, value?: unknown, user?: string): Promise<boolean> {
  const current = currentFilters(list)
  // Statuses are the only filter with several values.
  const filters = Array.isArray(value)
    ? withStatuses(current, value, knownStatuses(list))
    : changed(current, filter, value)
  const panel = leftPane().firstElementChild
  if (filter === 'company' || filter === 'department') {
    const session = sessionAtWork()
    loader('show')
    try {
      const statuses = await statusesOf(list, filters)
      if (session.aborted) return false
      loader('hide')
      if (!panel?.isConnected) return false
      appStatusManager.setStatus(statuses, `${list.state}.${list.statuses}`)
    } catch (error) {
      if (session.aborted) return false
      loader('hide')
      explainTeamFailure(error)
      return false
    }
  }
  setFilters(list, filters, user)
  // What stands in the box counts once its user searches; until then it stays there.
  draw(list, nameInput()?.value)
  await pipController.showLeft()
  // Who goes by keys goes on from there.
  leftPane().querySelector<HTMLElement>(`[data-filter="${filter}"] button`)?.focus()
  return true
}

function search(list: TeamList): void {
  const name = nameInput()?.value.trim()
  setFilters(list, changed(currentFilters(list), 'name', name || undefined))
  void controller[list.screen](undefined, true)
}

/** Clears all filters but the company. */
export function clearFiltersHandler({ dataset }: HTMLElement): Promise<unknown> {
  const list = listNamed(dataset.entity)
  setFilters(list, clearedFilters(list))
  dropPages(list)
  return controller[list.screen]()
}

const NONE = Number.NaN

/** The lists that the filters are chosen from, by the names that their buttons bear. */
const choosers: Record<string, (list: TeamList, filters: TeamFilters) => void> = {
  myTeamCompaniesSelector(list, { company = NONE }) {
    const [noOptions, action] = [getLocalizedString('lang-no-companies'), 'myTeamSelectCompany']
    const companies = teamCompanies(list)
    selectorWithSearch.loadSelector(companies, company, noOptions, action, rightPane(), list.entity, companyText)
  },
  myTeamDepartmentsSelector(list, { company, department = NONE }) {
    const [noOptions, action] = [getLocalizedString('lang-no-departments'), 'myTeamSelectDepartment']
    const departments = teamDepartments(company)
    selectorWithSearch.loadSelector(departments, department, noOptions, action, rightPane(), list.entity)
  },
  myTeamUsersSelector(list, filters) {
    const [noOptions, action] = [getLocalizedString('lang-no-users'), 'myTeamUsersSelector']
    const find = (text: string, page: number) => searchUsersForFilter(text, page, filters)
    const { user = NONE } = filters
    selectorWithSearch.loadAsyncSelector(user, noOptions, action, rightPane(), list.entity, userText, find)
  },
  myTeamStatusTypesSelector(list, { status_type = NONE }) {
    const types = statusTypeNames.map((key, id) => ({ id, name: getLocalizedString(key) }))
    const action = 'myTeamStatusTypesSelector'
    selectorWithSearch.loadSelector(types, status_type, '', action, rightPane(), list.entity)
  },
  myTeamStatusesSelector(list, { statuses = [] }) {
    const action = 'myTeamStatusesSelector'
    const known = knownStatuses(list)
    selectorWithSearch.loadSelector(known, statuses, '', action, rightPane(), list.entity, statusText, true)
  },
}

const chooseOne = (filter: string) => (_name: string, value: string, entity: string) =>
  choose(listNamed(entity), filter, Number(value))
const remove = (filter: string) => (entity: string) => choose(listNamed(entity), filter)

addPanelActions({
  next: Object.fromEntries(
    Object.entries(choosers).map(([name, open]) => [
      name,
      ({ dataset }: HTMLElement) => open(listNamed(dataset.entity), currentFilters(listNamed(dataset.entity))),
    ]),
  ),
  apply: Object.fromEntries(teamLists.map((list) => [list.filterAction, () => search(list)])),
})

addSelectionActions({
  chosen: {
    myTeamSelectCompany: chooseOne('company'),
    myTeamSelectDepartment: chooseOne('department'),
    myTeamUsersSelector: (name, value, entity) => choose(listNamed(entity), 'user', Number(value), name),
    myTeamStatusTypesSelector: chooseOne('status_type'),
  },
  chosenSeveral: {
    myTeamStatusesSelector: (options, entity) =>
      choose(
        listNamed(entity),
        'statuses',
        options.map(({ value }) => Number(value)),
      ),
  },
  removed: {
    myTeamRemoveCompany: remove('company'),
    myTeamRemoveDepartment: remove('department'),
    myTeamRemoveUser: remove('user'),
    myTeamRemoveStatusType: remove('status_type'),
    myTeamRemoveStatuses: remove('statuses'),
  },
})
