import { teamAdvancePayments } from './team_lists'
import { teamScreen } from './team_screen'

export const { template, load, explain, place, afterRender, fillPanel } = teamScreen(teamAdvancePayments)
