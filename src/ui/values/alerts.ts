import type { Alert } from '../../core/records/alert'

export const filterActiveAlerts = (alerts?: Alert[] | null): Alert[] =>
  (alerts ?? []).filter(({ active, deleted_at }) => active && !deleted_at)
