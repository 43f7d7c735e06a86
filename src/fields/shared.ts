import { fieldPermission, fieldPermissionByTypeAndCategory } from '../core/field_permissions'
import { register } from '../core/registry'
import { addBlockHelpers, addConditions, addHelpers } from '../ui/templates'
import { loadDateTimePickers } from './date_time_inputs'
import { fieldBlocks, fieldConditions, fieldHelpers } from './helpers'
import { setInputNumberValue } from './number_input'
import { getCustomFieldConfig, isFieldLockedForEdit } from './permissions'

const dfh = { fieldPermission, getCustomFieldConfig }
const dynamicFieldsController = {
  loadDateTimePickers,
  setInputNumberValue,
  fieldPermissionByTypeAndCategory,
  isFieldLockedForEdit,
}

declare module '../core/registry' {
  interface Modules {
    dfh: typeof dfh
    dynamicFieldsController: typeof dynamicFieldsController
  }
}

register('dfh', dfh)
register('dynamicFieldsController', dynamicFieldsController)
addHelpers(fieldHelpers)
addConditions(fieldConditions)
addBlockHelpers(fieldBlocks)
