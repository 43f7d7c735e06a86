import './limits.css'
import { register } from '../core/registry'
import { addConditions, addHelpers } from '../ui/templates'
import { downloadUserZelCards } from './downloads'
import { cardConditions, cardHelpers } from './helpers'

export const zelCardController = { downloadUserZelCards }

register('zelCardController', zelCardController)

addHelpers(cardHelpers)
addConditions(cardConditions)
