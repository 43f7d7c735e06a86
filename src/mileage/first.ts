import { register } from '../core/registry'
import * as allowanceRepository from './allowances'

// Home names its allowances.
register('allowanceRepository', allowanceRepository)
