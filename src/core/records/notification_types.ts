/** What a message is about; decides what a tap does. */
export const NOTIFICATIONS_INFO_TYPE = 0
/** A payment with the company's card that waits for the photo of its receipt. */
export const NOTIFICATIONS_ZEL_CARD_TYPE = 1
export const NOTIFICATIONS_EXTERNAL_LINK_TYPE = 2
export const NOTIFICATIONS_INTERNAL_LINK_TYPE = 3
export const NOTIFICATIONS_SYNC_TYPE = 4
export const NOTIFICATIONS_IMAGE_TYPE = 5
/** An expense that the mail robot has made, to be completed. */
export const NOTIFICATIONS_MAIL_ROBOT_TYPE = 6
export const NOTIFICATIONS_GO_TO_ZEL_CARD_SCREEN = 7
/** An electronic invoice and an expense that seem to be the same purchase. */
export const NOTIFICATIONS_MERGE_INVOICE = 8
