// What a start can begin with. The routes of `navigation` come before every other answer to a tap.
import './navigation'
import './lifecycle'
import './session/first'
import './masterdata/first'
import './expenses/first'
import './notifications/first'
import './mileage/first'
import './reports/first'
import './alerts/first'
import './reconciliation/first'
// Login and home both show it.
import './vistas/partials/own_logo.hbs'
import { addFeatures, addShared } from './core/late'
import { start } from './lifecycle/start'

addFeatures(() => import('./features'))
addShared(() => import('./vistas/all'))
addShared(() => import('./ui/styles/late.css'))

void start()
