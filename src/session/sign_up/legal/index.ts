import type { Helpers } from '../../../ui/templates'
import { operator } from './operator'

/** A paragraph (it may hold markup), a list with bullets or letters, or a table. */
type LegalBlock = string | { list: string[] } | { letters: string[] } | { rows: string[][] }

export interface LegalText {
  language: 'es' | 'fr'
  title: string
  /** Each begins with its heading, in bold. */
  sections: LegalBlock[][]
}

const sources = {
  pop_modal: () => import('./privacy_es'),
  pop_modal_fr: () => import('./privacy_fr'),
  tyc_modal: () => import('./terms_es'),
  tyc_modal_fr: () => import('./terms_fr'),
}

export type LegalTextName = keyof typeof sources

const loaded: Partial<Record<LegalTextName, LegalText>> = {}

/** They are long: they come to the phone when somebody wants to read them. */
export async function loadLegalText(name: LegalTextName): Promise<void> {
  loaded[name] ??= (await sources[name]()).default
}

export const legalHelpers: Helpers = {
  legalText: (name: LegalTextName) => loaded[name],
  dataController: () => [`${operator.name} (NIF ${operator.tax_id})`, operator.park, operator.street],
}
