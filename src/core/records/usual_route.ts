import { number, type Shape } from './shape'

/** A trip that the user makes often. */
export interface UsualRoute {
  id: number
  name: string
  origin: string
  destination: string
  /** In the company's unit. */
  distance: number
  active: boolean
  created_at: string
}

export const usualRouteShape: Shape<UsualRoute> = {
  id: number,
  distance: number,
}
