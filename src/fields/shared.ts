import { fieldPermission, fieldPermissionByTypeAndCategory } from '../core/field_permissions'
import { register } from '../core/registry'
import { addBlockHelpers, addConditions, addHelpers } from '../ui/templates'
import { loadDateTimePickers } from './date_time_inputs'
import { withDefaultFields } from './default_fields'
import * as externalListController from './external_lists'
import { fieldBlocks, fieldConditions, fieldHelpers } from './helpers'
import { setInputNumberValue } from './number_input'
import { getCustomFieldConfig, isFieldLockedForEdit } from './permissions'

const dfh = { fieldPermission, getCustomFieldConfig }
const dynamicFieldsController = {
  loadDateTimePickers,
  setInputNumberValue,
  fieldPermissionByTypeAndCategory,
  isFieldLockedForEdit,
  withDefaultFields,
}

declare module '../core/registry' {
  interface Modules {
    dfh: typeof dfh
    dynamicFieldsController: typeof dynamicFieldsController
    externalListController: typeof externalListController
  }
}

register('dfh', dfh)
register('dynamicFieldsController', dynamicFieldsController)
register('externalListController', externalListController)
addHelpers(fieldHelpers)
addConditions(fieldConditions)
addBlockHelpers(fieldBlocks)
