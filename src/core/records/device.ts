import { number, type Shape } from './shape'

/** A phone of the user, as the service keeps it. */
export interface Device {
  id?: number
  uuid: string
  user_id: number
  notification_service_token: string | null
  app_version: string
  manufacturer: string
  model: string
  os_version: string
  platform: string
  carrier: string | null
  /** 1 = reachable, 2 = not reachable, 3 = used for a delegated session. */
  device_state: number
}

export const deviceShape: Shape<Device> = {
  id: number,
  user_id: number,
  device_state: number,
}
