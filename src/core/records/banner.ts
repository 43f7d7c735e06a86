/** A message of the service that opens as a dialog. */
export interface Banner {
  uuid: string
  /** 2 asks for an update of the app. */
  type?: number
  /** Stays until the app is new enough. */
  blocking?: boolean
  title?: string
  message?: string
  /** Class of a glyph. */
  image?: string
  link?: string
  /** The user may say that they don't want to see it again. */
  read_mark_allowed?: boolean
  extra_data?: { lastAppVersion?: string } | null
  /** Kept by the phone. */
  closed?: boolean
  seen?: boolean
}
