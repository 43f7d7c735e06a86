import type { HelperOptions } from 'handlebars/runtime'
import { unionBy } from 'lodash-es'
import type { BlockHelpers, Helpers } from '../templates'

interface CustomField {
  key: string
}

export const listHelpers: Helpers = {
  /** A category's own definition of a field stands before that of the expense type. */
  mergeEntityAndCategoryCustomFields: (ofType: CustomField[] | undefined, ofCategory: CustomField[] | undefined) =>
    unionBy(ofCategory, ofType, 'key'),
}

export const listBlocks: BlockHelpers = {
  firstArrayElement: (list: unknown[] | null | undefined, call: HelperOptions) => call.fn(list?.[0]),
  lastArrayElement: (list: unknown[] | null | undefined, call: HelperOptions) => call.fn(list?.at(-1)),
}
