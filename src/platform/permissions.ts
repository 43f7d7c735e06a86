/** What the phone's owner decides for each app. */
export type Permission = 'external storage' | 'phone state' | 'camera' | 'photo library'

/** A browser asks nobody before a page keeps files of its own or lets them be chosen, and there is no phone state. */
export const permissions = {
  async check(permission: Permission): Promise<boolean> {
    if (permission !== 'camera') return true
    const { state } = await navigator.permissions.query({ name: 'camera' })
    return state === 'granted'
  },
  async request(permission: Permission): Promise<boolean> {
    if (permission !== 'camera') return true
    try {
      const stream = await navigator.mediaDevices.getUserMedia({ video: true })
      for (const track of stream.getTracks()) track.stop()
      return true
    } catch (error) {
      // A device without a camera refuses nothing.
      return (error as DOMException).name !== 'NotAllowedError'
    }
  },
}
