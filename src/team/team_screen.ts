import './team.css'
import { globalConfig } from '../core/config/global'
import { failureOf } from '../core/requests/answers'
import { sessionAtWork } from '../core/session_at_work'
import { app_history } from '../navigation/history'
import { isEntered } from '../navigation/screen_table'
import { sideMenuController } from '../navigation/side_menu'
import { growWhenNear } from '../ui/growing_list'
import { ListPlace } from '../ui/list_place'
import { getLocalizedString } from '../ui/localization'
import { currentPage } from '../ui/page'
import { appStatusManager } from '../ui/status_store'
import { renderTemplate } from '../ui/templates'
import { fillFilterPanel } from './filter_panel'
import { explainTeamFailure } from './team_failures'
import {
  type FilterTexts,
  filtersToShow,
  forgetFilters,
  rememberFilters,
  setFilters,
  type TeamFilters,
  textsOf,
} from './team_filters'
import type { TeamList } from './team_lists'
import { keepPages, keptPages, statusesOf, TeamPages } from './team_pages'

/** So many rows are drawn at a time. */
const PART = 25

interface TeamListData {
  entity: string
  filtersInTemplate: FilterTexts
  /** Beside the company. */
  moreFilters: boolean
  pages: TeamPages
  rows: object
}

/** The screen of one of the team's lists. */
export function teamScreen(list: TeamList) {
  const place = new ListPlace('.team-row', '.team-part')

  function rowsOf({ records, filters }: TeamPages, from: number, to: number) {
    const shown = records.slice(from, to)
    return { [list.entity]: shown.map(list.rowOf), count: shown.length, filters }
  }

  return {
    template: () => 'myTeam',

    /** Who comes back finds what was there; who searches asks anew. */
    async load(isSearch = false): Promise<TeamListData> {
      const filters = filtersToShow(list, isSearch)
      const pages = (!isSearch && keptPages(list, filters)) || (await ask(list, filters, isSearch))
      if (isEntered() && globalConfig.templates.current !== 'myTeam') place.enter(undefined)
      place.enter(JSON.stringify(filters))
      const filtersInTemplate = textsOf(list, filters)
      return {
        entity: list.entity,
        filtersInTemplate,
        moreFilters: Object.keys(filtersInTemplate).length > 1,
        pages,
        rows: rowsOf(pages, 0, Math.max(place.rows, PART)),
      }
    },

    explain: (failure: unknown) => explainTeamFailure(failure, list.failure),
    beforeShown: (page: HTMLElement) => place.bringBack(page),

    afterRender({ pages }: TeamListData) {
      const page = currentPage()
      // What was looked at is no longer under review.
      for (const name of ['report', 'categories', 'allowances', 'advancePayment'])
        appStatusManager.unsetStatus(`${list.state}.${name}`)
      setFilters(list, pages.filters)
      // Coming back is no search.
      app_history.updateTemplateParams(list.screen, [])
      sideMenuController.highlightOption(list.route)
      rememberFilters(list)
      const rows = page.querySelector<HTMLElement>('.js-team-rows')
      if (!rows) return
      place.settle(rows)
      place.watch(rows, page)
      growWhenNear(page, rows, async () => {
        const drawn = rows.querySelectorAll('.team-row').length
        if (drawn === pages.records.length && !pages.isComplete) await loadMore(rows, pages)
        rows.insertAdjacentHTML('beforeend', renderTemplate('team_rows', rowsOf(pages, drawn, drawn + PART)))
        place.rows = Math.min(drawn + PART, pages.records.length)
        return place.rows < pages.records.length || !pages.isComplete
      })
    },

    fillPanel: ({ pages }: TeamListData) => fillFilterPanel(list, pages.filters),
  }
}

async function ask(list: TeamList, filters: TeamFilters, isSearch: boolean): Promise<TeamPages> {
  const session = sessionAtWork()
  const pages = new TeamPages(list, filters)
  const place = `${list.state}.${list.statuses}`
  try {
    // The panel has asked for the statuses when its user chose another company.
    const known = isSearch && appStatusManager.getStatus(place, null)
    const [statuses] = await Promise.all([known || statusesOf(list, filters), pages.loadMore()])
    appStatusManager.setStatus(statuses, place)
  } catch (error) {
    const isTooMuch = failureOf(error).status === 0
    if (sessionAtWork() === session && (list.forgetsAlways || isTooMuch)) forgetFilters(list)
    throw error
  }
  keepPages(list, pages)
  return pages
}

async function loadMore(rows: HTMLElement, pages: TeamPages): Promise<void> {
  const note = document.createElement('p')
  note.className = 'note team-loading js-loading-more'
  note.textContent = `${getLocalizedString('lang-loading')}...`
  rows.append(note)
  await pages.loadMore().finally(() => note.remove())
}
