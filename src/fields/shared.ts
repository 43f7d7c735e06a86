import { register } from '../core/registry'
import { addBlockHelpers, addConditions, addHelpers } from '../ui/templates'
import { loadEventsToCustomFieldInputs } from './cascade'
import { loadDateTimePickers } from './date_time_inputs'
import { fillCustomFieldDefaults } from './default_fields'
import { offerItems } from './external_list_field'
import { fieldBlocks, fieldConditions, fieldHelpers } from './helpers'
import { setInputNumberValue } from './number_input'
import { canFillRecord, getCustomFieldConfig, isFieldLockedForEdit } from './permissions'
import { getRecordFormData, startRecordForm } from './record_form'

const dfh = { getCustomFieldConfig }
const dfe = { loadEventsToCustomFieldInputs }
const dynamicFieldsController = {
  fillCustomFieldDefaults,
  loadDateTimePickers,
  offerItems,
  getRecordFormData,
  startRecordForm,
  setInputNumberValue,
  isFieldLockedForEdit,
  canFillRecord,
}

declare module '../core/registry' {
  interface Modules {
    dfe: typeof dfe
    dfh: typeof dfh
    dynamicFieldsController: typeof dynamicFieldsController
  }
}

register('dfe', dfe)
register('dfh', dfh)
register('dynamicFieldsController', dynamicFieldsController)
addHelpers(fieldHelpers)
addConditions(fieldConditions)
addBlockHelpers(fieldBlocks)
