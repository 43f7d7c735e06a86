/** Whether notifications may reach a phone. */
export const deviceRepository = {
  NOTIFICATIONS_ALLOWED: 1,
  NOTIFICATIONS_NOT_ALLOWED: 2,
  /** It shows somebody else's data. */
  DEVICE_IN_DELEGATE_MODE: 3,
}
