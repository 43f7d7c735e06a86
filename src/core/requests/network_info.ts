import { connectionType } from '../../platform/network'

export class NetworkInfoProvider {
  /** Only "none" is offline: a phone that can't tell its kind of connection has one. */
  isOnline(): boolean {
    return connectionType() !== 'none'
  }

  /** The kind of connection: "wifi", "4g" ... */
  async getInfo(): Promise<string> {
    return connectionType()
  }
}

export const networkInfoProvider = new NetworkInfoProvider()
