export class DeviceProvider {
  /** "android", "ios", or "browser" without a device. */
  readonly platform: string = 'browser'
  checkPlatform(_platform: string): boolean {
    throw new Error('unbuilt')
  }
  isAndroidSdkLowerThan33(): boolean {
    throw new Error('unbuilt')
  }
}
