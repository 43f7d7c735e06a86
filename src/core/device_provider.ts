import { device } from '../platform/device'
import { globalConfig } from './config/global'

export class DeviceProvider {
  /** Android stopped guarding the app's own files with a permission here. */
  readonly ANDROID_SDK_33_VERSION = 13

  /** "android", "ios", or "browser" without a device. */
  readonly platform: string = globalConfig.web ? 'browser' : device.platform.toLowerCase()

  checkPlatform(platform: string): boolean {
    return this.platform === platform
  }

  isAndroidSdkLowerThan33(): boolean {
    return this.checkPlatform('android') && Number.parseInt(device.version, 10) < this.ANDROID_SDK_33_VERSION
  }
}
