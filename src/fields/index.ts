import { addShared } from '../core/late'
import { addEvents } from '../navigation/events'
import { fieldEvents } from './events'

addShared(() => import('./shared'))

// Not late: a field that is left must hold its value before the tap that left it saves the form.
addEvents(fieldEvents)
