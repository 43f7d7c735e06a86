import { get } from 'lodash-es'
import type { LocalizedMessage } from '../core/records/alert'
import { messageOf, wordOf } from './message'
import type { Warning } from './warnings_modal'

/** What the service has against an action that it was asked for. */
interface ApiWarning {
  id: number
  message?: string | LocalizedMessage
  /** The values for the names between percent signs. */
  extra_data?: Record<string, unknown> | null
  blocking?: boolean
}

export const mapApiWarningsToLocal = (warnings: ApiWarning[]): Warning[] =>
  warnings.map(({ message, extra_data, blocking }) => {
    const text = (typeof message === 'string' ? message : messageOf(message)) ?? ''
    const valueAt = (_: string, path: string) => wordOf(get(extra_data, path))
    return { blocking, text: extra_data ? text.replace(/%(.+?)%/g, valueAt) : text }
  })
