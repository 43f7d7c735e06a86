import { teamAdvancePayments } from './team_lists'
import { teamScreen } from './team_screen'

export const { template, load, explain, beforeShown, afterRender, fillPanel } = teamScreen(teamAdvancePayments)
