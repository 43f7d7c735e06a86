import { globalConfig } from '../../core/config/global'
import type { Notification, NotificationData } from '../../core/records/notification'
import type { Helpers } from '../templates'

export const notificationHelpers: Helpers = {
  getPushNotificationActionButtomCustomColor: (data?: NotificationData) =>
    data?.custom_action_button_color ?? globalConfig.colors.color_0,
  getPushNotificationIcon: (icon?: string) => icon || 'icon-help',
}

export const notificationConditions: Helpers = {
  getIfPushNotificationIsOpenedByDefault: ({ read, data }: Notification) => !read && data?.opened_by_default,
}
