export interface CostCenter {
  id: number
  _id?: string
  code?: string
  name: string
  active: boolean
  company_id?: number
}
