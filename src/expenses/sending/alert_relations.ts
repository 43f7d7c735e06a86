import { features } from '../../core/features'

/** The alerts that the API answers with an expense, where the company has them. */
export const alertRelations = (): string[] =>
  features.hasFeature(features.FEATURE_APP_ALERTS) ? ['alerts', 'alerts.alertLevel', 'alerts.alertType'] : []

/** What an expense comes to the phone with. */
export const expenseRelations = (): string => ['card', ...alertRelations()].join()
