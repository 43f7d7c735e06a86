import { socket } from '../core/socket'

export const pickerSockets = {
  /** Whether receipts go to the extraction service, which reads old ones too. */
  isDextanoActive: socket<() => boolean>(() => false),
}
