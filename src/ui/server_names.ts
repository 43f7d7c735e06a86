import { kebabCase } from 'lodash-es'
import { findText } from './localization'

export const getLocalizedKeyFromName = (name: string): string => kebabCase(name)

/** A name that the server gave, translated where the app knows it; a company's own names stay. */
export const getVariableTranslationText = (name: string, key: string): string =>
  findText(getLocalizedKeyFromName(`${key}-${name}`)) || name
