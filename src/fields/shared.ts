import { fieldPermission, fieldPermissionByTypeAndCategory } from '../core/field_permissions'
import { register } from '../core/registry'
import { addBlockHelpers, addConditions, addHelpers } from '../ui/templates'
import { loadEventsToCustomFieldInputs } from './cascade'
import { loadDateTimePickers } from './date_time_inputs'
import { fillCustomFieldDefaults } from './default_fields'
import { offerItems } from './external_list_field'
import * as externalListController from './external_lists'
import { fieldBlocks, fieldConditions, fieldHelpers } from './helpers'
import { setInputNumberValue } from './number_input'
import { getCustomFieldConfig, isFieldLockedForEdit } from './permissions'
import { getRecordFormData, startRecordForm } from './record_form'

const dfh = { fieldPermission, getCustomFieldConfig }
const dfe = { loadEventsToCustomFieldInputs }
const dynamicFieldsController = {
  fillCustomFieldDefaults,
  loadDateTimePickers,
  offerItems,
  getRecordFormData,
  startRecordForm,
  setInputNumberValue,
  fieldPermissionByTypeAndCategory,
  isFieldLockedForEdit,
}

declare module '../core/registry' {
  interface Modules {
    dfe: typeof dfe
    dfh: typeof dfh
    dynamicFieldsController: typeof dynamicFieldsController
    externalListController: typeof externalListController
  }
}

register('dfe', dfe)
register('dfh', dfh)
register('dynamicFieldsController', dynamicFieldsController)
register('externalListController', externalListController)
addHelpers(fieldHelpers)
addConditions(fieldConditions)
addBlockHelpers(fieldBlocks)
