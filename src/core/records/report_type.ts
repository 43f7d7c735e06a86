import { ids, number, record, type Shape } from './shape'

export interface ReportType {
  id: number
  name: string
  description?: string
  icon?: string
  limits?: ReportLimits | null
}

/** The only expenses that a report takes. */
export interface ReportLimits {
  rules: { categories?: number[]; entities?: number[]; paymentMethods?: (string | number)[] }
}

export const reportTypeShape: Shape<ReportType> = {
  id: number,
  limits: record({ rules: record<ReportLimits['rules']>({ categories: ids, entities: ids }) }),
}
