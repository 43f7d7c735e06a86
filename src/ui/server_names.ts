import { kebabCase } from 'lodash-es'
import { getLocalizedString } from './localization'

export const getLocalizedKeyFromName = (name: string): string => kebabCase(name)

/** A name that the server gave, translated where the app knows it; a company's own names stay. */
export const getVariableTranslationText = (name: string, key: string): string =>
  getLocalizedString(getLocalizedKeyFromName(`${key}-${name}`)) || name
