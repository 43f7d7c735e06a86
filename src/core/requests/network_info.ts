export class NetworkInfoProvider {
  isOnline(): boolean {
    throw new Error('unbuilt')
  }
  getInfo(): Promise<unknown> {
    throw new Error('unbuilt')
  }
}

export const networkInfoProvider = new NetworkInfoProvider()
