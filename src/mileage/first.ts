import { offer, register } from '../core/registry'
import * as allowances from './allowances'

export const allowanceRepository = offer(
  allowances,
  'findAllowance',
  'getAllowanceAmountValue',
  'getAllowanceById',
  'getAllowanceFromApi',
  'getAllowancesFromApi',
  'getAllowancesFromFile',
  'tariffOfUser',
)

// Home names its allowances.
register('allowanceRepository', allowanceRepository)
