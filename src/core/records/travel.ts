import { ids, listIfAny, number, type Shape } from './shape'

/** A business travel that the company organises. */
export interface Travel {
  id: number
  code?: string
  name: string
  status_id: number
  created_at: string
  /** Only when they were asked for. */
  lines?: TravelLine[]
}

export interface TravelLine {
  id: number
  /** See `entities` of the configuration, from 9 on. */
  type_id: number
  currency?: string
  rate?: string | number | null
  rate_datetime?: string | null
  traveler_ids?: number[]
}

export const travelShape: Shape<Travel> = {
  id: number,
  status_id: number,
  lines: listIfAny<TravelLine>({ id: number, type_id: number, traveler_ids: ids }),
}
