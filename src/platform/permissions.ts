/** What the phone's owner decides for each app. */
export type Permission = 'external storage' | 'phone state'

/** A browser asks nobody before a page keeps files of its own, and there is no phone state to protect. */
export const permissions = {
  check: async (_permission: Permission): Promise<boolean> => true,
  request: async (_permission: Permission): Promise<boolean> => true,
}
