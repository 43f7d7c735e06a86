import { number, type Shape } from './shape'

export interface CostCenter {
  id: number
  _id?: string
  code?: string
  name: string
  active: boolean
  company_id?: number
}

export const costCenterShape: Shape<CostCenter> = {
  id: number,
  company_id: number,
}
