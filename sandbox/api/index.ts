import type { Requests } from '../call.ts'
import { accounts } from './accounts.ts'
import { advancePayments } from './advance_payments.ts'
import { businesses } from './businesses.ts'
import { cardPages } from './card_pages.ts'
import { catalogues } from './catalogues.ts'
import { delegations } from './delegations.ts'
import { diagnostics } from './diagnostics.ts'
import { expenseActions } from './expense_actions.ts'
import { expenses } from './expenses.ts'
import { files } from './files.ts'
import { hosts } from './hosts.ts'
import { journeys } from './journeys.ts'
import { maps } from './maps.ts'
import { notifications } from './notifications.ts'
import { oauth } from './oauth.ts'
import { pages } from './pages.ts'
import { pictures } from './pictures.ts'
import { rates } from './rates.ts'
import { reading } from './reading.ts'
import { reconciliation } from './reconciliation.ts'
import { reportPapers } from './report_papers.ts'
import { reports } from './reports.ts'
import { serviceTokens } from './service_tokens.ts'
import { signing } from './signing.ts'
import { users } from './users.ts'
import { zelCards } from './zel_cards.ts'

/** Everything the service answers; each feature has a file of its own. */
export const requests: Requests = {
  ...oauth,
  ...hosts,
  ...users,
  ...accounts,
  ...delegations,
  ...expenses,
  ...expenseActions,
  ...pictures,
  ...reading,
  ...signing,
  ...serviceTokens,
  ...files,
  ...reports,
  ...reportPapers,
  ...catalogues,
  ...journeys,
  ...maps,
  ...advancePayments,
  ...notifications,
  ...rates,
  ...businesses,
  ...reconciliation,
  ...zelCards,
  ...cardPages,
  ...pages,
  ...diagnostics,
}
