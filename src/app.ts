// In this order: the routes of `navigation` come before every other answer to a tap.
import './navigation'
import './lifecycle'
import './session'
import './masterdata'
import './fields'
import './expenses'
import './capture'
import './mileage'
import './reports'
import './cards'
import './advances'
import './ocr'
import './alerts'
import './reconciliation'
import './team'
import './notifications'
import './developer'
import { addShared } from './core/late'
import { start } from './lifecycle/start'

addShared(() => import('./vistas/all'))
addShared(() => import('./ui/styles/late.css'))

void start()
