export interface CostCenter {
  id: number
  code?: string
  name: string
  active: boolean
  company_id?: number
}
