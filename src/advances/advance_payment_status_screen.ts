import type { AdvanceChange } from './change_status'

export const load = (change: AdvanceChange) => change
