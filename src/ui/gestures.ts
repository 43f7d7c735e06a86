import { lateFile } from '../core/late'

export const loadGestures = lateFile(() => import('@use-gesture/vanilla'))
