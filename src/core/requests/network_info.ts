import { connectionType } from '../../platform/network'

export class NetworkInfoProvider {
  /** Only "none" is offline: a phone that can't tell its kind of connection has one. */
  isOnline(): boolean {
    return connectionType() !== 'none'
  }
}

export const networkInfoProvider = new NetworkInfoProvider()
