import { getVariableTranslationText } from '../server_names'
import { addHelpers } from '../templates'

/** Names that the server sends: of categories, statuses, countries, payment methods. */
addHelpers({
  getVariableTranslationText: (name: string, prefix: string) => getVariableTranslationText(name, prefix),
})
