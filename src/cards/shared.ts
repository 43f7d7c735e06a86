import './limits.css'
import { late } from '../core/late'
import { register } from '../core/registry'
import { addConditions, addHelpers } from '../ui/templates'
import { downloadUserZelCards } from './downloads'
import { cardConditions, cardHelpers } from './helpers'

const { showHowToActivate } = late(() => import('./photo_check'))

export const zelCardController = { downloadUserZelCards, showHowToActivate }

register('zelCardController', zelCardController)

addHelpers(cardHelpers)
addConditions(cardConditions)
